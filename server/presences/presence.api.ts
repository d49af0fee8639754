import { alerte } from '#domain/entities/codes';
import { api, check, droit } from '../api.ts';
import { isOn } from '../communications/alertes.ts';

/** What the attendance screen asks beside its rows. */
export default api((all) => {
  const app = all.forHomes(droit.presences, droit.presencesEmployes);

  /** Whether the device lives in the time zone of the house: `offset` is written like -0500. */
  app.get('/api/presence/checktimezone', ({ query }) => {
    const { offset } = check(query, { offset: 'text' });
    const [, sign, hours, minutes] = /^([+-])(\d\d)(\d\d)$/.exec(offset) ?? [];
    return Number(`${sign}1`) * (Number(hours) * 60 + Number(minutes)) === -new Date().getTimezoneOffset();
  });

  app.get('/api/presence/canSendSMS', ({ db }) => isOn(db, alerte.confirmerAbsences));
});
