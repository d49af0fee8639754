export { Absent as Dashboard } from '../../layout/absent.ts';
