export { Absent as Tableau } from '../../layout/absent.ts';
