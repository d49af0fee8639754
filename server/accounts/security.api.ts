import { prenomNom } from '#domain/rules/noms';
import { application, devicesOf, type Device, type Devices } from './devices.ts';
import { api, check, droit, type Call } from '../api.ts';

/** The places and devices from which users sign in, and who approves them. */
export default api((app) => {
  const admin = app.for(droit.administration);

  /** Whoever holds the code of an attempt was told of it: a phone's prompt or an administrator's dialog. */
  app.open.get('/api/security/authorizedClientEmailDevice', ({ common, query }) => {
    const { id, code } = check(query, { id: 'integer', code: 'text' });
    const attempt = devicesOf(common).attempt(id, code);
    if (!attempt) return [];
    const { allowed, last_access, description, emplacement } = attempt;
    return [{ ip_client_email_device_id: id, allowed, date: last_access, device: description, emplacement }];
  });

  app.open.post('/api/security/authorizeClientEmailDevice', ({ common, body }) => {
    const { id, code, allowed } = check(body, { id: 'integer', code: 'text', allowed: 'boolean' });
    const attempt = devicesOf(common).attempt(id, code);
    if (!attempt) return { error: "Cette demande n'attend plus de réponse." };
    devicesOf(common).decide(attempt.client, id, allowed, 'une notification');
    return {};
  });

  admin.get('/api/security/applications', () => [application]);

  admin.get('/api/security/ip_client', (call) => devicesFor(call).places(call.user.client, call.request.ip));

  admin.get('/api/security/ip_client_email', (call) => devicesFor(call).visitors(call.user.client));

  admin.get('/api/security/ip_client_enforced', (call) => devicesFor(call).isEnforced(call.user.client));

  admin.post('/api/security/upd_ip_client_enforced', (call) => {
    const { enforced, app: name } = check(call.body, { enforced: 'boolean', app: 'text' });
    const { client, signIn } = call.user;
    const devices = devicesFor(call);
    // Whoever asks for approvals can still give them.
    if (enforced) devices.letIn(signIn, client, nameOf(call));
    devices.enforce(client, name, enforced);
    return {};
  });

  admin.get('/api/security/ip_client_email_device_code', (call) =>
    devicesFor(call)
      .waiting(call.user.client)
      .map(({ id, code, email, emplacement }) => ({ device_id: id, code, email, emplacement })),
  );

  admin.post('/api/security/updateClient', (call) => {
    const { ids, allowed } = check(call.body, { ids: ['integer'], allowed: 'boolean' });
    for (const id of ids) devicesFor(call).allowPlace(call.user.client, id, allowed);
    return {};
  });

  admin.get('/api/security/ip_client_email_device', (call) => {
    const { email, ipClientId } = check(call.query, { email: 'text', ipClientId: 'integer' });
    return devicesFor(call)
      .at(call.user.client, ipClientId, email)
      .map(({ id, device_id, description, allowed, last_access, date_added }) => ({
        id,
        device_id,
        device_description: description,
        allowed,
        last_access,
        date_added,
      }));
  });

  /** A blocked device opens nothing here any more; the administrator's own stays, so that she does not lock herself out. */
  admin.post('/api/security/updateClientEmailDevice', (call) => {
    const { ids, allowed, current_device_id } = check(call.body, {
      ids: ['integer'],
      allowed: 'boolean',
      current_device_id: 'text?',
    });
    const devices = devicesFor(call);
    const chosen = ids.map((id) => devices.find(call.user.client, id)).filter((device) => !!device);
    const isOwn = (device: Device) =>
      device.device_id === current_device_id && device.email === call.user.email;
    const own = !allowed && chosen.some(isOwn);
    for (const device of chosen) {
      if (own && isOwn(device)) continue;
      devices.decide(call.user.client, device.id, allowed, nameOf(call));
    }
    return own ? { message: "L'appareil que vous utilisez n'a pas été bloqué." } : {};
  });

  admin.get('/api/security/ip_client_email_device_access', (call) => {
    const { id } = check(call.query, { id: 'integer' });
    const devices = devicesFor(call);
    return devices.find(call.user.client, id) ? devices.decisions(id) : [];
  });
});

const devicesFor = ({ common }: Call): Devices => devicesOf(common);
const nameOf = ({ db, user }: Call): string => prenomNom(db.one('personne', { id: user.personneId }));
