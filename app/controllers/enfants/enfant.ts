export { Absent as Enfant } from '../../layout/absent.ts';
