export { Absent as InspectionParametres } from '../../layout/absent.ts';
