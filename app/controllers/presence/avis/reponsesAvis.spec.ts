import { TestBed } from '@angular/core/testing';
import { Datacontext } from '../../../services/datacontext.ts';
import { Security } from '../../../services/security.ts';
import { Jour } from '../jour/jour.ts';
import { Enregistrement } from '../saisie/enregistrement.ts';
import { Gestes } from '../saisie/gestes.ts';
import type { Notice } from './avis.ts';
import { ReponsesAvis } from './reponsesAvis.ts';

const [fresh, handled] = [1, 2];

test.each([
  ['only once the child leaves', true, handled, 1],
  ['not when nobody may fetch her', false, fresh, 0],
])('the pick-up app hears of a departure %s', async (_, leaves, status, calls) => {
  const asked = vi.fn();
  const notePresencePersonne = async (_: unknown, more: () => unknown, puis: unknown) => {
    if (leaves) asked(more(), puis);
    return leaves;
  };
  const values: readonly (readonly [unknown, object])[] = [
    [Datacontext, {}],
    [Enregistrement, { savePresence: vi.fn() }],
    [Gestes, { notePresencePersonne }],
    [Jour, { allowEdit: () => true, etat: () => ({ present: true }) }],
    [Security, { getInstallationId: () => 1 }],
  ];
  const providers = values.map(([provide, useValue]) => ({ provide, useValue }));
  TestBed.configureTestingModule({ providers: [...providers, ReponsesAvis] });
  const avis = { id: 1, personne: {}, presence_arrivee_depart_status_id: fresh } as Notice;
  await TestBed.inject(ReponsesAvis).answer(avis, 'pickup');
  expect(avis.presence_arrivee_depart_status_id).toBe(status);
  expect(asked).toHaveBeenCalledTimes(calls);
  if (calls)
    expect(asked).toHaveBeenCalledWith([avis], expect.objectContaining({ path: 'presence/checkouthophop' }));
});
