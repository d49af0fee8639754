export { Absent as SommairePresence } from '../../layout/absent.ts';
