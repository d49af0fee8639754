import { TestBed } from '@angular/core/testing';
import { Common } from '../../../common/common.ts';
import { ConfirmDialog } from '../../../common/confirmDialog.ts';
import { Navigation } from '../../../common/navigation.ts';
import { Direct } from '../jour/direct.ts';
import type { Personne } from '../jour/etat.ts';
import { Jour } from '../jour/jour.ts';
import { Rechargement } from '../presence/rechargement.ts';
import { AbsenceSms } from './absenceSms.ts';
import { Deplacement } from './deplacement.ts';
import { Gestes } from './gestes.ts';
import { Heures } from './heures.ts';
import { Ramassage } from './ramassage.ts';
import { Saisie } from './saisie.ts';

test('the first tap of a new day is an arrival, whatever yesterday has left on the card', async () => {
  let present = true;
  const notePresencePersonne = vi.fn();
  const annonce = vi.fn(() => () => undefined);
  const values = new Map<unknown, object>([
    [Deplacement, { multiSelect: () => false }],
    [Direct, { sinceLastPunch: () => Infinity }],
    [Gestes, { notePresencePersonne }],
    [
      Jour,
      {
        allowEdit: () => true,
        etat: () => ({ present, canEditPresence: true }),
        options: () => ({ simpleClickPresence: true, simpleClickDepart: true }),
      },
    ],
    [Ramassage, { isAsked: () => false }],
    [Rechargement, { checkDay: () => (present = false) }],
  ]);
  const services = [AbsenceSms, Common, ConfirmDialog, Deplacement, Direct, Gestes, Heures, Jour, Navigation];
  TestBed.configureTestingModule({
    providers: [
      Saisie,
      ...[...services, Ramassage, Rechargement].map((provide) => ({
        provide,
        useValue: values.get(provide) ?? {},
      })),
    ],
  });
  const lea = { id: 'léa' } as Personne;
  await TestBed.inject(Saisie).clickPersonne(lea, { ctrlKey: false, shiftKey: false }, annonce);
  expect(annonce).toHaveBeenCalledWith('arrive');
  expect(notePresencePersonne).toHaveBeenCalledOnce();
});
