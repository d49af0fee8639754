export { Absent as Connexion } from '../../layout/absent.ts';
