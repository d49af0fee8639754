export { Absent as ParamEvents } from '../../layout/absent.ts';
