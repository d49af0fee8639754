export { Absent as Visitecal } from '../../layout/absent.ts';
