export { Absent as Horaire } from '../../layout/absent.ts';
