import { type Subject, open } from './api.ts';

/** Map tiles, addresses and a web map, so that the client needs no external host. */
export const map: Subject = (api) => {
  api.get<{ Params: { x: string; y: string } }>('/tiles/:z/:x/:y.svg', open, ({ params }, reply) =>
    reply.type('image/svg+xml').send(tile(Number(params.x), Number(params.y))),
  );

  api.get<{ Params: { place: string } }>('/maps/search/:place', open, ({ params }, reply) =>
    reply.type('text/plain').send(`A web map opens here, at the position ${params.place}.`),
  );

  // As with public geocoders, the response has no envelope.
  api.get<{ Querystring: { latitude: string; longitude: string } }>(
    '/geocoder/reverse',
    open,
    ({ query }, reply) => {
      const addresses = [addressAt(Number(query.latitude), Number(query.longitude))];
      return reply.type('application/json').send(JSON.stringify({ addresses }));
    },
  );
};

/** Draws roads that continue in the next tile, with a park, a lake or buildings between them. */
function tile(x: number, y: number): string {
  const [colour, name] = [
    ['#cfe3c4', 'Park'],
    ['#dfe4ec', ''],
    ['#bcd9ee', 'Lake'],
    ['#e6dfd0', ''],
    ['#dfe4ec', 'School'],
  ][(x * 2 + y * 3) % 5];
  return `<svg xmlns="http://www.w3.org/2000/svg" width="256" height="256" font-family="sans-serif" font-size="12">
    <rect width="256" height="256" fill="#eef1f5"/>
    <rect x="96" y="104" width="130" height="92" rx="10" fill="${colour}"/>
    <text x="161" y="154" text-anchor="middle" fill="#4c5a73">${name}</text>
    <path d="M0 36H256M36 0V256M0 226H256" stroke="#fff" stroke-width="9"/>
    <path d="M0 78H256M66 0V256" stroke="#f4c86a" stroke-width="13"/>
  </svg>`;
}

/** The house number depends on the position. */
function addressAt(latitude: number, longitude: number) {
  return {
    latitude,
    longitude,
    countryCode: 'MY',
    countryName: 'Malaysia',
    postalCode: '50470',
    administrativeArea: 'Wilayah Persekutuan',
    subAdministrativeArea: 'Kuala Lumpur',
    locality: 'Brickfields',
    subLocality: '',
    thoroughfare: 'Jalan Kavrena',
    subThoroughfare: String(1 + (Math.round((latitude + longitude) * 10_000) % 200)),
    areasOfInterest: [],
  };
}
