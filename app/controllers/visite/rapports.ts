export { Absent as Rapports } from '../../layout/absent.ts';
