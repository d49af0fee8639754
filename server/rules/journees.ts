import { codeJour, statutPresence } from '../../domain/entities/codes.ts';
import {
  adopt,
  closeCorrected,
  followPlan,
  joinPlanned,
  recode,
  release,
  tell,
  tellBoth,
} from '../journees.ts';
import { day, rules } from '../rules.ts';
import { isParent } from '../session.ts';

/** What a day holds follows from its punches and day codes by one rule, in whatever order they came in. */
export default rules((on) => {
  on.saved('presence_debuts', ({ db, row, old }) => {
    if (old) adopt(db, old);
    tellBoth(db, row, old);
  });
  on.saved('presence_fins', ({ db, row, old }) => tellBoth(db, row, old));
  on.saved('presence_histo', ({ db, user, ...change }) => {
    const { row, state } = change;
    if (user) closeCorrected(db, change);
    if (state === 'Modified') release(db, row);
    if (row.statut === statutPresence.codeJour && state !== 'Deleted')
      tell(db, { ...row, date: row.start_time });
  });
  on.saved('horaire', ({ db, row, old, state, user }) => {
    // What parents write on a day is no code.
    const isNote = !!user && isParent(user) && row.horairecode_id === codeJour.presence;
    if (state !== 'Deleted' && old?.horairecode_id !== row.horairecode_id && !isNote) joinPlanned(db, row);
    followPlan(db, row, state === 'Deleted');
    const isPast = !!row.start_time && row.start_time < day(1);
    if (row.horairecode_id === codeJour.remplacement && isPast && state !== 'Deleted') recode(db, row);
  });
});
