/*
 * Lists four fixed layouts for road work, from work beside the road to a closed road, each with a
 * remark on the traffic and the file name of its picture.
 */
import type { TrafficSign } from '../traffic-signs.ts';

export const demoTrafficSigns: TrafficSign[] = [
  {
    _id: 'sign-1',
    name: 'Rajah 1 - Work beside the road',
    remark: 'Both lanes stay open. Cones stand along the edge.',
    picture: 'work-beside-road.svg',
  },
  {
    _id: 'sign-2',
    name: 'Rajah 2 - One lane closed',
    remark: 'Two flagmen let the traffic pass by turns.',
    picture: 'lane-closed.svg',
  },
  {
    _id: 'sign-3',
    name: 'Rajah 3 - Work in the middle',
    remark: 'Traffic passes on both sides.',
    picture: 'work-in-middle.svg',
  },
  {
    _id: 'sign-4',
    name: 'Rajah 4 - Road closed',
    remark: 'Only with a signposted diversion.',
    picture: 'road-closed.svg',
  },
];
