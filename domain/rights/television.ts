import { droit } from '../entities/codes.ts';
import type { television as types } from '../entities/television.ts';
import { rights, staff, unused, type Right } from './model.ts';

const content: Right = { read: [staff(droit.ecransTv)], change: [staff(droit.ecransTv)] };
/** A television is taken in by the code that it shows at that moment: whoever only knows the code of another house's gets nothing by it. */
const screen: Right = { ...content, change: [staff(droit.ecransTv).except('register_id')] };

/** Who reads and changes TV screens and their pictures. */
export const television = rights<typeof types>({
  client: unused,
  dictionary: unused,
  dictionary_locale: unused,
  dictionary_table_from: unused,
  event_log: unused,
  global_option: unused,
  image: content,
  image_bank: content,
  image_bank_client_access: content,
  image_guid: unused,
  locale: unused,
  oauth_account: unused,
  person_option: unused,
  photo: content,
  photo_guid: unused,
  photo_size: unused,
  push_notification_provider: unused,
  push_notification_registration: unused,
  screen,
  screen_installation: content,
  share_type: unused,
  source: content,
  source_detail: content,
  source_detail_calendrier: content,
  source_detail_image: content,
  source_detail_screen: content,
  statistique_educatrice: unused,
  system_monitor: unused,
  template: content,
  users: unused,
  version3: unused,
});
