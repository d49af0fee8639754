export { Absent as Horaires } from '../../layout/absent.ts';
