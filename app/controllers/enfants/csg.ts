export { Absent as Csg } from '../../layout/absent.ts';
