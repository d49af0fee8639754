export { Absent as Door } from '../../layout/absent.ts';
