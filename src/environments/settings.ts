/** What differs between deployments; fixed when the client is built. */
export interface Settings {
  /** The build that is delivered. Only other builds search order numbers with the test token. */
  production: boolean;
  /** The permit server. Its path ends in "/api/v1"; offline uploads replace that first "v1". */
  zuvoBaseApiUrl: string;
  /** The API gateway, and whether the confined-space lists go through it. */
  teskApiUrl: string;
  useTeskApi: boolean;
  /** Sent in place of the signer's face photo while face recognition is switched off. */
  imagePlaceHolder: string;
  enableFaceRecognition: boolean;
  /** The web portal's page of a permit; the permit's id follows directly. */
  qrUrl: string;
  /** Photos stored before the image host moved still begin with the old address. */
  domainHost: string;
  oldDomain: string;
  dalvoTestUrl: string;
  dalvoTestToken: string;
  /** Where the update screen leads when the server names no link. */
  fallbackDownloadUrl: string;
  /** The address of map tiles, with {z}, {x}, {y} and maybe the subdomain {s}, and the HTML that credits their source. */
  tileUrl: string;
  tileCredit: string;
  /** Finds the address of a position in a browser. Phones have their own service for that. */
  browserGeocoderUrl: string;
  /** A web map; "/maps/search/latitude,longitude" is appended. */
  mapUrl: string;
  /** The organisation of offline permits: they are recorded without signing in. */
  offlineTenantId: string;
  /** The office's number, called for people who have none. */
  fallbackPhoneNumber: string;
}
