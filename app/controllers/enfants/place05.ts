export { Absent as Place05 } from '../../layout/absent.ts';
