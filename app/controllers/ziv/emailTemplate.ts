export { Absent as EmailTemplate } from '../../layout/absent.ts';
