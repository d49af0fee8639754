export { Absent as PucesMenu } from '../../layout/absent.ts';
