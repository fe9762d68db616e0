import { environment as local } from './environment.journeys';
import type { Settings } from './settings';

declare const DALVO_TEST_TOKEN: string;

/** `npm start`: the local permit server behind the development server. */
export const environment: Settings = {
  ...local,
  production: false,
  dalvoTestUrl: `${location.origin}/api/test-orders/permit`,
  dalvoTestToken: DALVO_TEST_TOKEN,
};
