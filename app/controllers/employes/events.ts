export { Absent as Events } from '../../layout/absent.ts';
