import { api } from '../api.ts';
import { staffOnly } from '../session.ts';

/** The payroll service Employeur D, which nobody has switched on here. */
export default api((app) => {
  app.get('/api/employeurd/isActive', ({ user }) => {
    staffOnly(user);
    return false;
  });
});
