export { Absent as RapportSommaire } from '../../layout/absent.ts';
