export { Absent as DemandeConges } from '../../layout/absent.ts';
