export { Absent as Secourismes } from '../../layout/absent.ts';
