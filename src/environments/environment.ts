import type { Settings } from './settings';

/** The delivered build. Put your own server's addresses here; "example" hosts lead nowhere. */
export const environment: Settings = {
  production: true,
  zuvoBaseApiUrl: 'https://permits.zuvo.example/api/v1',
  teskApiUrl: 'https://gateway.zuvo.example/api/v1',
  useTeskApi: false,
  imagePlaceHolder: 'https://images.zuvo.example:8443/face-placeholder.jpg',
  enableFaceRecognition: true,
  qrUrl: 'https://portal.zuvo.example/#/landing-page?_id=',
  domainHost: 'https://permits.zuvo.example/',
  oldDomain: 'https://images.zuvo.example:8443/',
  dalvoTestUrl: '',
  dalvoTestToken: '',
  fallbackDownloadUrl: 'https://portal.zuvo.example/download',
  tileUrl: 'https://{s}.tile.openstreetmap.fr/hot/{z}/{x}/{y}.png',
  tileCredit: `
    © <a href="https://www.openstreetmap.org/copyright" target="_blank">OpenStreetMap</a> contributors, tile style by
    <a href="https://www.hotosm.org/" target="_blank">Humanitarian OpenStreetMap Team</a>, hosted by
    <a href="https://openstreetmap.fr/" target="_blank">OpenStreetMap France</a>`,
  browserGeocoderUrl: '',
  mapUrl: 'https://maps.zuvo.example',
  offlineTenantId: '607fca9877feb5001a537efc',
  fallbackPhoneNumber: '',
};
