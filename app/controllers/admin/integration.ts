export { Absent as Integration } from '../../layout/absent.ts';
