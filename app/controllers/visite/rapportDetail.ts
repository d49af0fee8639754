export { Absent as RapportDetail } from '../../layout/absent.ts';
