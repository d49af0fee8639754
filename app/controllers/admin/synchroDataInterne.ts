export { Absent as SynchroDataInterne } from '../../layout/absent.ts';
