export { Absent as Chat } from '../../layout/absent.ts';
