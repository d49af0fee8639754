export { Absent as AccessHistory } from '../../layout/absent.ts';
