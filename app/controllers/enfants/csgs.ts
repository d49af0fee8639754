export { Absent as Csgs } from '../../layout/absent.ts';
