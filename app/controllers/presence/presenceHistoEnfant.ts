export { Absent as PresenceHistoEnfant } from '../../layout/absent.ts';
