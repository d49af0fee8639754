export { Absent as DownloadLocally } from '../../layout/absent.ts';
