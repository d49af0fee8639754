export { Absent as Redirect } from '../../layout/absent.ts';
