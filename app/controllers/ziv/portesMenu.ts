export { Absent as PortesMenu } from '../../layout/absent.ts';
