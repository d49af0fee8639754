export { Absent as Rsgs } from '../../layout/absent.ts';
