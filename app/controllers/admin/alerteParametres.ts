export { Absent as AlerteParametres } from '../../layout/absent.ts';
