export { Absent as Emails } from '../../layout/absent.ts';
