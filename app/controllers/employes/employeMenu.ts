export { Absent as EmployeMenu } from '../../layout/absent.ts';
