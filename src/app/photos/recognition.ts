import type { ObjectDetection } from './photo';

/** How sure the server is of an object, in rising order: from which confidence, and a colour readable on white. */
const GRADES = [
  { word: 'Unrecognised', above: -1, colour: 'var(--danger-text)' },
  { word: 'Probably', above: 0.5, colour: '#985000' },
  { word: 'Almost', above: 0.7, colour: '#0067b3' },
  { word: 'Recognised', above: 0.85, colour: 'var(--good-text)' },
];

export interface RecognitionLine {
  text: string;
  colour?: string;
}

/**
 * What the server made of one or several photos, such as "Recognised - fire extinguisher": a line for each object,
 * with its best grade. An object without a name of its own goes by the given one.
 */
export function recognitionLines(found: ObjectDetection[], name: string): RecognitionLine[] {
  const best = new Map<string, string>();
  for (const detection of found) {
    const object = detection.object?.replace('_', ' ') || name;
    const grade = gradeOf(detection);
    if (!best.has(object) || rank(grade) > rank(best.get(object)!)) best.set(object, grade);
  }
  return Array.from(best, ([object, grade]) => ({
    text: [grade, object].filter(Boolean).join(' - '),
    colour: GRADES[rank(grade)]?.colour,
  }));
}

function gradeOf({ label_confidence, confidence }: ObjectDetection): string {
  if (label_confidence) return label_confidence.replace('gnized', 'gnised');
  return GRADES.findLast(({ above }) => Number(confidence) > above)?.word ?? 'Unrecognised';
}

/** A word that is no grade ranks lowest. */
function rank(grade: string): number {
  return GRADES.findIndex(({ word }) => word === grade);
}
