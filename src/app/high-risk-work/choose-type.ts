import type { QuestionsService } from '../core/ui/questions.service';

const NEAR_HIGH_VOLTAGE = 'PTW High Risk Near High Voltage';

/** Asks for the type of a new permit: whether it is for work near high voltage. Undefined if none was chosen. */
export async function chooseNearHighVoltage(questions: QuestionsService): Promise<boolean | undefined> {
  const type = await questions.choose({ header: 'Choose Type of PTW' }, ['PTW High Risk', NEAR_HIGH_VOLTAGE]);
  return type ? type === NEAR_HIGH_VOLTAGE : undefined;
}
