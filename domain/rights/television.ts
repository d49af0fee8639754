import { droit } from '../entities/codes.ts';
import type { television as types } from '../entities/television.ts';
import { administrators, everyone, list, made, own, rights, staff, type Right } from './model.ts';

const content: Right = { read: [staff()], change: [staff(droit.ecransTv)] };
const pictures: Right = { read: [staff()], change: [staff()] };

/** Who reads and changes TV screens, pictures and the shell's own lists. */
export const television = rights<typeof types>({
  client: list,
  dictionary: list,
  dictionary_locale: list,
  dictionary_table_from: list,
  event_log: { read: [administrators], change: [everyone.adding] },
  global_option: list,
  image: pictures,
  image_bank: pictures,
  image_bank_client_access: pictures,
  image_guid: pictures,
  locale: list,
  oauth_account: { read: [own()], change: [] },
  person_option: { read: [own()], change: [own()] },
  photo: pictures,
  photo_guid: pictures,
  photo_size: list,
  push_notification_provider: list,
  push_notification_registration: { read: [own()], change: [own()] },
  screen: content,
  screen_installation: content,
  share_type: list,
  source: content,
  source_detail: content,
  source_detail_calendrier: content,
  source_detail_image: content,
  source_detail_screen: content,
  statistique_educatrice: made,
  system_monitor: made,
  template: content,
  users: made,
  version3: list,
});
