export { Absent as Ft } from '../../layout/absent.ts';
