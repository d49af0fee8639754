export { Absent as HoraireEnfantEcole } from '../../layout/absent.ts';
