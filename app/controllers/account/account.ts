export { Absent as Account } from '../../layout/absent.ts';
