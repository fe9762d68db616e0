/*
 * Turns two compact tables into the demo's states and divisions, once on import. The states are a
 * plain mapping, while each division's tree of names is flattened into one list whose values point
 * to their parent and their level by id. people.ts takes the ids of the states for its
 * Supervisors.
 */
import type { Division, DivisionValue, State } from '../places.ts';

/**
 * The same state can occur for several tenants, so the id has to tell them apart: Sabah is
 * state-sabah for one and state-sabah-2 for another.
 */
const STATES: [tenant_id: string, _id: string, name: string][] = [
  ['tenant-1', 'state-johor', 'Johor'],
  ['tenant-1', 'state-kedah', 'Kedah'],
  ['tenant-1', 'state-kelantan', 'Kelantan'],
  ['tenant-1', 'state-kuala-lumpur', 'Kuala Lumpur'],
  ['tenant-1', 'state-melaka', 'Melaka'],
  ['tenant-1', 'state-pahang', 'Pahang'],
  ['tenant-1', 'state-penang', 'Pulau Pinang'],
  ['tenant-1', 'state-perak', 'Perak'],
  ['tenant-1', 'state-sabah', 'Sabah'],
  ['tenant-1', 'state-sarawak', 'Sarawak'],
  ['tenant-1', 'state-selangor', 'Selangor'],
  ['tenant-1', 'state-terengganu', 'Terengganu'],
  ['tenant-2', 'state-sabah-2', 'Sabah'],
  ['tenant-2', 'state-sarawak-2', 'Sarawak'],
  ['tenant-3', 'state-melaka-3', 'Melaka'],
];

export const demoStates: State[] = STATES.map(([tenant_id, _id, name]) => ({
  _id,
  name,
  type: 'state',
  tenant_id,
}));

/** A tree of names: a list of the last level, or each name with the names below it. */
type Branches = string[] | { [name: string]: Branches };

/**
 * There must be a level name for each depth of the tree. Field Services has four, as in West
 * Coast, Kuala Lumpur, Bangsar, Bangsar 1.
 */
type Organisation = [
  tenant_id: string,
  _id: string,
  name: string,
  full_name: string,
  levels: string[],
  Branches,
];

const ORGANISATIONS: Organisation[] = [
  [
    'tenant-1',
    'division-net',
    'NET',
    'Network Operations',
    ['Region'],
    ['North', 'Central', 'South', 'East'],
  ],
  [
    'tenant-1',
    'division-projects',
    'PROJ',
    'Major Projects',
    ['State', 'Zone'],
    { Selangor: ['Klang', 'Petaling Jaya', 'Shah Alam'], Johor: ['Muar', 'Pasir Gudang'] },
  ],
  [
    'tenant-1',
    'division-field',
    'FIELD',
    'Field Services',
    ['Region', 'State', 'Zone', 'Team'],
    {
      'West Coast': {
        'Kuala Lumpur': { Bangsar: ['Bangsar 1', 'Bangsar 2'], Cheras: ['Cheras 1'] },
        Perak: { Ipoh: ['Ipoh 1', 'Ipoh 2'] },
      },
      'East Coast': { Pahang: { Kuantan: ['Kuantan 1'], Temerloh: ['Temerloh 1', 'Temerloh 2'] } },
    },
  ],
  ['tenant-2', 'division-grid', 'GRID', 'Grid Maintenance', ['Station'], ['Kota Kinabalu', 'Kuching']],
  ['tenant-3', 'division-water', 'WATER', 'Water Mains', ['Area'], ['Ayer Keroh', 'Jasin']],
];

export const demoDivisions: Division[] = ORGANISATIONS.map(
  ([tenant_id, _id, name, full_name, levelNames, branches]) => {
    // The division's id is part of the level's id, as more than one division has a Region.
    const levels = levelNames.map((name) => ({ _id: `${_id}-${name.toLowerCase()}`, name }));
    // Goes depth first, so a parent stands before the values below it: Selangor, Klang, Petaling
    // Jaya, Shah Alam, then Johor.
    const valuesOf = (branches: Branches, level: number, parent_id: string): DivisionValue[] =>
      (Array.isArray(branches) ? branches : Object.keys(branches)).flatMap((name) => {
        // The id comes from the name alone, "Shah Alam" giving value-shah-alam. A name used twice,
        // even in different divisions, would give two values the same id.
        const value = {
          _id: `value-${name.toLowerCase().replaceAll(' ', '-')}`,
          name,
          level_id: levels[level]._id,
          parent_id,
        };
        // A list has nothing below it. The empty array ends the recursion before a level beyond
        // the last one is read.
        const below = Array.isArray(branches) ? [] : branches[name];
        return [value, ...valuesOf(below, level + 1, value._id)];
      });
    return { _id, name, full_name, tenant_id, levels, values: valuesOf(branches, 0, '') };
  },
);
