export { Absent as Employe } from '../../layout/absent.ts';
