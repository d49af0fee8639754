export { Absent as ZivCommunication } from '../../layout/absent.ts';
