export { Absent as Home } from '../../layout/absent.ts';
