export { Absent as Empechements } from '../../layout/absent.ts';
