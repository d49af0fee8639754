export { Absent as HoraireMenu } from '../../layout/absent.ts';
