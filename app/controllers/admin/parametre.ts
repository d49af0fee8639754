export { Absent as Parametre } from '../../layout/absent.ts';
