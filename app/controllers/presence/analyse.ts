export { Absent as Analyse } from '../../layout/absent.ts';
