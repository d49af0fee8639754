export { Absent as Paramsdg } from '../../layout/absent.ts';
