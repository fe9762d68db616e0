import type { ObjectDetection } from './photo';

/** The server's grades, the lowest first: the confidence above which each applies, and a colour that is readable on white. */
const GRADES = [
  { word: 'Unrecognised', above: -1, colour: 'var(--danger-text)' },
  { word: 'Probably', above: 0.5, colour: '#985000' },
  { word: 'Almost', above: 0.7, colour: '#0067b3' },
  { word: 'Recognised', above: 0.85, colour: 'var(--good-text)' },
];

/** Records may have null in place of an object that wasn't recognised. */
type Detections = (ObjectDetection | null)[];

interface RecognitionLine {
  text: string;
  colour?: string;
}

/**
 * Returns a line for each object that the server found on a photo, such as "Recognised - fire extinguisher". Objects without a
 * name get the given one.
 */
export function recognitionLines(found: Detections, name: string): RecognitionLine[] {
  return found.map((detection) => {
    const grade = gradeOf(detection);
    return {
      text: [grade, detection?.object?.replace('_', ' ') || name].filter(Boolean).join(' - '),
      colour: GRADES[rank(grade)]?.colour,
    };
  });
}

/** Grades photos of one thing together, such as those of a site's cones: the best grade counts. */
export function bestOf(found: Detections): ObjectDetection[] {
  const best = Math.max(0, ...found.map((detection) => rank(gradeOf(detection))));
  const object = found.find((detection) => detection)?.object ?? '';
  return found.slice(0, 1).map(() => ({ object, label_confidence: GRADES[best].word }));
}

/** Whether the server hasn't recognised something that should be on the photo. */
export function isUnrecognised(found: Detections | null | undefined): boolean {
  return !!found?.some((detection) => rank(gradeOf(detection)) < 1);
}

function gradeOf(detection: ObjectDetection | null): string {
  if (detection?.label_confidence) return detection.label_confidence.replace('gnized', 'gnised');
  return GRADES.findLast(({ above }) => Number(detection?.confidence) > above)?.word ?? 'Unrecognised';
}

/** Returns the position of a grade in `GRADES`, or -1 for an unknown word. */
function rank(grade: string): number {
  return GRADES.findIndex(({ word }) => word === grade);
}
