import { randomUUID } from 'node:crypto';
import { extname } from 'node:path';
import type { FastifyRequest } from 'fastify';
import { Refusal, type Subject, formOf, found, open } from './api.ts';
import { asStored } from './store.ts';
import type { World } from './world.ts';

/** The confidence of each grade in object detection. */
const GRADES = { Unrecognised: 0.3, Probably: 0.6, Almost: 0.8, Recognised: 0.95 };
export type Grade = keyof typeof GRADES;

/** The objects in each group. Other objects are requested by their own names. */
const GROUPS: Record<string, string[]> = {
  PGD_accessories_image_recognition: ['gas_detector', 'sampling_pump'],
  work_tools_image_recognition: ['tripod', 'winch'],
  hygine_tools_image_recognition: ['blower'],
  safety_tools_image_recognition: ['safety_harness', 'first_aid_kit'],
};

/** Simulated upload problems: the photo isn't stored, or it is stored and the response is delayed. */
export type PhotoTrouble = 'fails' | 'is late';

interface FaceCheck {
  user_id?: string;
  username?: string;
  face_to_recognize_base64?: string;
}

/** Uploads of photos and documents, object detection, and face recognition. */
export const photos: Subject = (api, world) => {
  api.post('/attachment', async (request) => ({ url: await saveFile(world, request) }));
  api.post('/attachment/permit', async (request) => {
    const { objects } = formOf(request).fields;
    const objDetection = objects ? recognise(objects, world.photoGrade) : [];
    return { url: await saveFile(world, request), objDetection: asStored(objDetection) };
  });
  api.delete<{ Body: { url: string } }>('/attachment/by-url', ({ body }) => {
    const name = body.url.split('/api/files/')[1];
    if (!world.files.delete(name)) throw new Refusal('Photo not found', { httpStatus: 404 });
    world.deletedFiles.push(name);
    return null;
  });

  const checkFace = (request: FastifyRequest) => {
    const form = request.isMultipart() ? formOf(request) : undefined;
    const check = (form?.fields ?? request.body) as FaceCheck;
    if (form?.files[0]?.part !== 'face_to_recognize' && !check.face_to_recognize_base64) {
      throw new Refusal('No face detected', { httpStatus: 200 });
    }
    const { enrolled } = found(
      world.people.find(({ _id, username }) =>
        check.user_id ? _id === check.user_id : username === check.username,
      ),
      'User',
    );
    return { faceRecognitionResult: enrolled && world.knowsFaces };
  };
  api.post('/face-recognition/validate-face', checkFace);
  api.post('/face-recognition/validate-face-public', open, checkFace);
};

/**
 * Types of uploaded files that browsers may display. Others are downloaded: an HTML page would run with the client's rights.
 */
const SHOWN = /^(image\/[\w.+-]+|application\/pdf)$/;

/** Serves uploaded files. Their address is enough: no session is needed. */
export const files: Subject = (api, world) => {
  api.get<{ Params: { name: string } }>('/files/:name', open, ({ params }, reply) => {
    const { type, bytes } = found(world.files.get(params.name), 'Photo');
    return reply
      .type(SHOWN.test(type) ? type : 'application/octet-stream')
      .headers({ 'x-content-type-options': 'nosniff', 'content-security-policy': "script-src 'none'" })
      .send(bytes);
  });
};

/** Deleted photos that a stored record still refers to. Tests expect none. */
export function missedPhotos(world: World): string[] {
  const { deletedFiles, permits, changes, checklists, siteChecklists, offlinePermits } = world;
  const sentLater = offlinePermits.map(({ record }) => record);
  const records = JSON.stringify([permits, changes, checklists, siteChecklists, sentLater]);
  return deletedFiles.filter((name) => records.includes(name));
}

/**
 * Photo addresses in stored records that work on one phone only, so that other users can't see the photo. Tests expect none.
 * Two cases are allowed: site checklists also contain a photo's former local address (`fileUrl`), and offline permits are
 * uploaded before their photos.
 */
export function localPhotos({ permits, changes, checklists, siteChecklists }: World): string[] {
  const records = JSON.stringify([permits, changes, checklists, siteChecklists], (name, value) =>
    name === 'fileUrl' ? undefined : value,
  );
  return records.match(/"(\/pending\/|blob:|file:)[^"]*/g) ?? [];
}

export function fileAddress(request: FastifyRequest, name: string): string {
  return `${request.protocol}://${request.host}/api/files/${name}`;
}

async function saveFile(world: World, request: FastifyRequest): Promise<string> {
  const [file] = formOf(request).files;
  if (!file) throw new Refusal('No file was received');
  if (world.photoTrouble === 'fails') throw new Refusal('Not now', { httpStatus: 503 });
  const name = randomUUID() + extname(file.name);
  world.files.set(name, file);
  if (world.photoTrouble === 'is late') await new Promise<void>((answer) => world.lateAnswers.push(answer));
  return fileAddress(request, name);
}

function recognise(objects: string, grade: Grade | null) {
  if (!grade) return [];
  return (GROUPS[objects] ?? objects.split(',')).map((object) => ({
    object,
    label_confidence: grade,
    confidence: GRADES[grade],
  }));
}
