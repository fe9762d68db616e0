import type { ObjectDetection } from './photo';

/** How sure the server is of an object, in rising order: from which confidence, and a colour readable on white. */
const GRADES = [
  { word: 'Unrecognised', above: -1, colour: 'var(--danger-text)' },
  { word: 'Probably', above: 0.5, colour: '#985000' },
  { word: 'Almost', above: 0.7, colour: '#0067b3' },
  { word: 'Recognised', above: 0.85, colour: 'var(--good-text)' },
];

interface RecognitionLine {
  text: string;
  colour?: string;
}

/**
 * What the server made of a photo: a line for each object on it, such as "Recognised - fire extinguisher". An object
 * without a name of its own goes by the given one.
 */
export function recognitionLines(found: ObjectDetection[], name: string): RecognitionLine[] {
  return found.map((detection) => {
    const grade = gradeOf(detection);
    return {
      text: [grade, detection.object?.replace('_', ' ') || name].filter(Boolean).join(' - '),
      colour: GRADES[rank(grade)]?.colour,
    };
  });
}

/** Photos of one thing, such as the cones of a site, are judged together: the best grade among them counts. */
export function bestOf(found: ObjectDetection[]): ObjectDetection[] {
  const best = Math.max(0, ...found.map((detection) => rank(gradeOf(detection))));
  return found.slice(0, 1).map(({ object }) => ({ object, label_confidence: GRADES[best].word }));
}

/** Whether the server didn't find on a photo what should be there. */
export function isUnrecognised(found: ObjectDetection[] | null | undefined): boolean {
  return !!found?.some((detection) => rank(gradeOf(detection)) < 1);
}

function gradeOf({ label_confidence, confidence }: ObjectDetection): string {
  if (label_confidence) return label_confidence.replace('gnized', 'gnised');
  return GRADES.findLast(({ above }) => Number(confidence) > above)?.word ?? 'Unrecognised';
}

/** A word that is no grade ranks lowest. */
function rank(grade: string): number {
  return GRADES.findIndex(({ word }) => word === grade);
}
