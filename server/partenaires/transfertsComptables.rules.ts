import { rules } from '../rules.ts';
import { followPresence } from './transfertsComptables.ts';

/** What the accounting software has of a child's day stays true. */
export default rules((on) => {
  on.saved('presence_histo', ({ db, ...change }) => followPresence(db, change));
});
