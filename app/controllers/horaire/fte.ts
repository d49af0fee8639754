export { Absent as Fte } from '../../layout/absent.ts';
