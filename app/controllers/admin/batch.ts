export { Absent as Batch } from '../../layout/absent.ts';
