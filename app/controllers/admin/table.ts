export { Absent as Table } from '../../layout/absent.ts';
