export { Absent as Presence } from '../../layout/absent.ts';
