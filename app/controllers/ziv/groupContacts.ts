export { Absent as GroupContacts } from '../../layout/absent.ts';
