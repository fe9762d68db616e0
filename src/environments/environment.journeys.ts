import type { Settings } from './settings';

const server = location.origin;

/** The delivered behaviour against the permit server that also serves the page: for journeys and benchmarks. */
export const environment: Settings = {
  production: true,
  zuvoBaseApiUrl: `${server}/api/v1`,
  teskApiUrl: `${server}/api/gateway`,
  useTeskApi: false,
  imagePlaceHolder: `${server}/api/files/face-placeholder.svg`,
  enableFaceRecognition: true,
  qrUrl: `${server}/#/landing-page?_id=`,
  domainHost: `${server}/`,
  oldDomain: 'https://images.zuvo.example:8443/',
  dalvoTestUrl: '',
  dalvoTestToken: '',
  fallbackDownloadUrl: `${server}/download`,
  tileUrl: `${server}/api/tiles/{z}/{x}/{y}.svg`,
  tileCredit: 'Demo map',
  browserGeocoderUrl: `${server}/api/geocoder/reverse`,
  mapUrl: `${server}/api`,
  offlineTenantId: 'tenant-1',
  fallbackPhoneNumber: '0300000000',
};
