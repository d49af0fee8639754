export { Absent as HistoryLeave } from '../../layout/absent.ts';
