export { Absent as HoraireEnfant } from '../../layout/absent.ts';
