export { Absent as AnalysePresence } from '../../layout/absent.ts';
