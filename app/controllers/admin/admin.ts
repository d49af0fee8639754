export { Absent as Admin } from '../../layout/absent.ts';
