export { Absent as Employes } from '../../layout/absent.ts';
