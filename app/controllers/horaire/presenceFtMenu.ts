export { Absent as PresenceFtMenu } from '../../layout/absent.ts';
