export { Absent as Journaux } from '../../layout/absent.ts';
