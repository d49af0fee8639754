export { Absent as Offline } from '../../layout/absent.ts';
