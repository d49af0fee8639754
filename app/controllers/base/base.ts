export { Absent as Base } from '../../layout/absent.ts';
