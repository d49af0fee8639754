export { Absent as Rsg } from '../../layout/absent.ts';
