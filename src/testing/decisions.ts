import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import type { World } from '../../permit-server/world.ts';
import type { OpenPermit } from '../app/permits/open-permit';
import { PermitsService } from '../app/permits/permits.service';
import { RoleAssignmentsService } from '../app/permits/role-assignments.service';
import type { Submission } from '../app/records/open-record';
import { startClient } from './calls';

type Make = (world: World) => { _id: string };

export const PEOPLE = {
  ES: ['aminah', '1:ES'],
  AE: ['kumar', '1:AE'],
  PI: ['noraini', '1:PI'],
  REQUESTER: ['hafiz', '2:REQUESTER'],
  SUPERVISOR: ['ismail', '2:SUPERVISOR'],
  highRiskPI: ['noraini', '2:PI'],
};

/** Reads a permit with its roles, as screens do. */
export function readPermit(id: string): Promise<OpenPermit> {
  const assignments = TestBed.inject(RoleAssignmentsService);
  const permit = TestBed.inject(PermitsService).getPermit(id);
  return assignments.withRoles('permit_status', permit, assignments.ofPermit(id));
}

/** A decision, the role that makes it, the record, and a similar record on which it was not made. */
type Decision<S> = [
  name: string,
  by: keyof typeof PEOPLE,
  decide: (service: S, id: string, comment: string) => Submission,
  on: Make,
  not: Make,
];

/**
 * Tests that the record shows whether exactly this decision was made: after a lost response, the client relies on that. `read`
 * reads the record as screens do.
 */
export function testDecisions<S>(
  service: Type<S>,
  read: (id: string) => Promise<unknown>,
  decisions: Decision<S>[],
): void {
  test.each(decisions)(
    'recognises the result in the record: %s, by %s',
    async (_name, by, decide, on, not) => {
      const { server } = await startClient({}, PEOPLE[by]);
      const isDone = async (id: string, comment = 'Fine') =>
        !!(await decide(TestBed.inject(service), id, comment).isDone!((await read(id)) as never));

      const { _id } = on(server.world);
      expect(await isDone(_id), 'before').toBe(false);
      await decide(TestBed.inject(service), _id, 'Fine').send();
      expect(await isDone(_id), 'after').toBe(true);
      const hasComment = decide.length > 2;
      expect(await isDone(_id, 'Better now'), 'with another comment').toBe(!hasComment);
      expect(await isDone(not(server.world)._id), 'on a similar record').toBe(false);
    },
  );
}
