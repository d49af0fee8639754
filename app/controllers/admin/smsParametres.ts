export { Absent as SmsParametres } from '../../layout/absent.ts';
