import type { FastifyRequest } from 'fastify';
import { type Subject, byId } from './api.ts';
import { fileAddress } from './photos.ts';

/** A layout of cones and signs around work on a road. */
export interface TrafficSign {
  _id: string;
  name: string;
  remark: string;
  /** The picture's file name. */
  picture: string;
}

export const trafficSigns: Subject = (api, world) => {
  const shown = (request: FastifyRequest, { picture, ...sign }: TrafficSign) => ({
    ...sign,
    image_url: fileAddress(request, picture),
  });
  api.get('/traffic-control-sign', (request) => world.trafficSigns.map((sign) => shown(request, sign)));
  api.get<{ Params: { id: string } }>('/traffic-control-sign/:id', (request) => [
    shown(request, byId(world.trafficSigns, request.params.id, 'Traffic sign')),
  ]);
};
