export { Absent as Fa } from '../../layout/absent.ts';
