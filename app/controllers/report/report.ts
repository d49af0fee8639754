export { Absent as Report } from '../../layout/absent.ts';
