/*
 * Serves states and company divisions, read-only, from the lists in `world`. Routes for signed-in
 * users pass the lists through `ofOwnTenant`, while those marked `open` need no session and return
 * all tenants' entries. A client can narrow down in steps: list the divisions, read one for its
 * levels, then request the values of one level.
 */
import { type Subject, byId, ofOwnTenant, open } from './api.ts';

export interface State {
  _id: string;
  name: string;
  type: 'state';
  tenant_id: string;
}

/** A division of a company, with its levels from the top down and the values of each level. */
export interface Division {
  _id: string;
  name: string;
  full_name: string;
  tenant_id: string;
  levels: { _id: string; name: string }[];
  values: DivisionValue[];
}

/**
 * Values form a tree: `level_id` places a value in one of the division's levels, and `parent_id`
 * links it to the value above.
 */
export interface DivisionValue {
  _id: string;
  name: string;
  level_id: string;
  /** Empty at the top level. */
  parent_id: string;
}

interface ValuesQuery {
  division_id: string;
  division_definition_id: string;
  parent_division_value_id?: string;
}

/** The states and company divisions in which work is done. */
export const places: Subject = (api, world) => {
  api.get('/administrative-division', (request) => ofOwnTenant(world.states, request));
  api.get('/user-state', (request) => ofOwnTenant(world.states, request));
  api.get('/administrative-division/public', open, () => world.states);
  api.get<{ Params: { id: string } }>('/administrative-division/:id', ({ params }) => [
    byId(world.states, params.id, 'State'),
  ]);

  // Levels and values are left out here, and added by the routes that return them.
  const listed = ({ _id, name, full_name, tenant_id }: Division) => ({ _id, name, full_name, tenant_id });
  api.get('/divisions', (request) => ofOwnTenant(world.divisions, request).map(listed));
  api.get('/divisions/public', open, () =>
    world.divisions.map((division) => ({
      ...listed(division),
      division_values: division.values.filter(({ parent_id }) => !parent_id),
    })),
  );
  api.get<{ Params: { id: string } }>('/divisions/:id', ({ params }) => {
    const division = byId(world.divisions, params.id, 'Division');
    return { ...listed(division), division_definision_order_obj: division.levels };
  });
  api.get<{ Querystring: ValuesQuery }>('/division-values', ({ query }) => {
    // Without a parent, the whole level is returned. Only `undefined` switches that filter off, so
    // an empty parent still filters.
    const { division_id, division_definition_id, parent_division_value_id: parent } = query;
    return byId(world.divisions, division_id, 'Division')
      .values.filter(({ level_id }) => level_id === division_definition_id)
      .filter(({ parent_id }) => parent === undefined || parent_id === parent);
  });
};
