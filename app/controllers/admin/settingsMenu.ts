export { Absent as SettingsMenu } from '../../layout/absent.ts';
