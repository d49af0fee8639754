export { Absent as Reglement } from '../../layout/absent.ts';
