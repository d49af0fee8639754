export { Absent as HistoryMove } from '../../layout/absent.ts';
