export { Absent as Enfants } from '../../layout/absent.ts';
