export { Absent as Messages } from '../../layout/absent.ts';
