export { Absent as Allergies } from '../../layout/absent.ts';
