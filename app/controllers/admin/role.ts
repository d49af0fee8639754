export { Absent as Role } from '../../layout/absent.ts';
