export { Absent as Journal } from '../../layout/absent.ts';
