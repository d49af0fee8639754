export { Absent as RapportListe } from '../../layout/absent.ts';
