import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { api, check } from './api.ts';

const about = readFileSync(join(import.meta.dirname, '..', 'package.json'), 'utf8');
const { version: current } = JSON.parse(about) as { version: string };
const numbers = (version: string) => (version.match(/\d+/g) ?? []).map(Number);

/** Only the parts that both name count: the shell tells two of them. */
function isOlder(version: string, than: string): boolean {
  const [left, right] = [numbers(version), numbers(than)];
  const at = left.findIndex((n, i) => i < right.length && n !== right[i]);
  return at >= 0 && left[at]! < right[at]!;
}

/** What both applications ask before and while they start. */
export default api((app) => {
  app.open.get('/api/Version/getVersion', ({ query }) => {
    const { version } = check(query, { version: 'text' });
    const old = isOlder(version, current);
    return {
      courante: !old,
      isThereANewVersion: old,
      newVersion: current,
      bloquer: false,
      avertissement: old,
      message: old ? 'Une nouvelle version de Tolvanex est disponible.' : '',
      message_login: '',
      url_ios: '',
      url_android: '',
    };
  });

  app.open.get('/api/NetworkManager/getSettings', () => ({ isLoadedFromServer: true }));

  app.open.get('/api/error/getLogErrorParams', () => ({ active: true, silent: true, maxNbErrors: 10 }));

  app.open.get('/api/app/GetListAvailableLanguages', () => [{ id: 'fr-CA', name: 'Français' }]);

  app.everyone.get('/api/account/database_info', ({ user, request }) => ({
    server: 'Serveur local',
    database: user.key.split('_')[0],
    url: `${request.protocol}://${request.host}/`,
    version: current,
  }));

  /** No screen is in beta here. */
  app.everyone.get('/api/account/beta', () => false);
});
