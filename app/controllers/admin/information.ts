export { Absent as Information } from '../../layout/absent.ts';
