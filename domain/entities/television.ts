import { everyDay, family } from './model.ts';

/** What the wall-mounted screens show, pictures and push notifications. */
export const television = family({
  /** Class registered for the TV service. */
  client: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  dictionary: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  dictionary_locale: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  dictionary_table_from: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  event_log: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  global_option: {
    fields: {
      id: 'Int32',
    },
  },
  /** Picture of an image bank (TV). */
  image: {
    files: ['image1'],
    fields: {
      creator_person_id: 'String',
      image_bank_id: 'Int32',
      parent_image_id: 'Int32',
      parent_image_order: 'Int32',
      /** Base64 JPEG; never selected in lists. */
      image1: 'String',
      id: 'Int32',
    },
    one: {
      image_bank: ['image_bank', 'image_bank_id'],
    },
  },
  image_bank: {
    fields: {
      name: 'String',
      description: 'String',
      owner_client_id: 'Int32',
      share_type_id: 'Int32',
      id: 'Int32',
    },
    one: {
      share_type: ['share_type', 'share_type_id'],
    },
    many: {
      image: ['image', 'image_bank_id'],
      image_bank_client_access: ['image_bank_client_access', 'image_bank_id'],
    },
  },
  /** A client's right to a bank. */
  image_bank_client_access: {
    fields: {
      image_bank_id: 'Int32',
      client_id: 'Int32',
      id: 'Int32',
    },
    one: {
      image_bank: ['image_bank', 'image_bank_id'],
    },
  },
  /** Class registered for the TV service. */
  image_guid: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  locale: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  oauth_account: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  person_option: {
    fields: {
      id: 'Int32',
    },
  },
  /** One stored picture. */
  photo: {
    files: ['photo1'],
    fields: {
      /** 1 large, 2 small. */
      photo_size_id: 'Int32',
      /** Base64 JPEG without data-URL prefix. */
      photo1: 'String',
      id: 'Int32',
    },
    one: {
      photo_size: ['photo_size', 'photo_size_id'],
    },
  },
  /** Class registered for the TV service. */
  photo_guid: {
    fields: {
      id: 'Int32',
    },
  },
  /** Catalogue of picture sizes. */
  photo_size: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  push_notification_provider: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  push_notification_registration: {
    fields: {
      id: 'Int32',
    },
  },
  /** One wall-mounted TV screen. */
  screen: {
    lastHolds: true,
    fields: {
      /** Registration code of the device. */
      register_id: 'String',
      description: 'String',
      active: 'Boolean',
      template_id: 'Int32',
      /** Weather city. */
      emplacement_meteo: 'Int32',
      ip: 'String',
      ip_prive: 'String',
      mac_address: 'String',
      width: 'Int32',
      height: 'Int32',
      meteo_text_color: 'String',
      meteo_background_color: 'String',
      /** Percent 1 to 100. */
      meteo_opacity: 'Int32',
      message_text_color: 'String',
      message_background_color: 'String',
      /** Percent 1 to 100. */
      message_opacity: 'Int32',
      message_alternate: 'Boolean',
      alerte_text_color: 'String',
      alerte_background_color: 'String',
      /** Percent 1 to 100. */
      alerte_opacity: 'Int32',
      alerte_alternate: 'Boolean',
      menu_text_color: 'String',
      menu_background_color: 'String',
      /** Percent 1 to 100. */
      menu_opacity: 'Int32',
      menu_alternate: 'Boolean',
      /** Show children's birthdays. */
      anniversaire: 'Boolean',
      /** Show employees' birthdays. */
      birthday_employe: 'Boolean',
      /** Show expected arrivals. */
      arrivee: 'Boolean',
      /** 0 only for the client-side all-screens entry, never saved. */
      id: 'Int32',
    },
    one: {
      template: ['template', 'template_id'],
    },
    many: {
      source_detail_screen: ['source_detail_screen', 'screen_id'],
      screen_installation: ['screen_installation', 'screen_id'],
    },
  },
  /** Installation whose data a screen shows. */
  screen_installation: {
    fields: {
      screen_id: 'Int32',
      /** Id from api/tv/installations. */
      installation_id: 'Int32',
      id: 'Int32',
    },
    one: {
      screen: ['screen', 'screen_id'],
    },
  },
  /** Catalogue: how a bank is shared. */
  share_type: {
    fields: {
      id: 'Int32',
    },
  },
  source: {
    fields: {
      /** Information, Alerte, Menu, Photos. */
      description: 'String',
      /** 0 text, 1 weekly menu, 2 photo series. */
      type: 'Int32',
      id: 'Int32',
    },
    many: {
      source_detail: ['source_detail', 'source_id'],
    },
  },
  /** One TV content item. */
  source_detail: {
    fields: {
      source_id: 'Int32',
      message: 'String',
      /** Start of day. */
      date_debut: 'DateTime',
      /** Start of day; empty means no end. */
      date_fin: 'DateTime',
      /** 0 today's menu, 1 the week's menu. */
      display_type: 'Int32',
      /** 1 when made by the shell. */
      periodicite: 'Int32',
      text_color: 'String',
      background_color: 'String',
      id: 'Int32',
    },
    one: {
      source: ['source', 'source_id'],
    },
    many: {
      source_detail_screen: ['source_detail_screen', 'source_detail_id'],
      source_detail_image: ['source_detail_image', 'source_detail_id'],
      source_detail_calendrier: ['source_detail_calendrier', 'source_detail_id'],
    },
  },
  /** One week of a weekly menu. */
  source_detail_calendrier: {
    lastHolds: ['semaine'],
    fields: {
      source_detail_id: 'Int32',
      /** Week number from 1, no gaps. */
      semaine: 'Int32',
      ...everyDay('{jour}', 'String'),
      id: 'Int32',
    },
    one: {
      source_detail: ['source_detail', 'source_detail_id'],
    },
  },
  /** Picture of a TV content entry. */
  source_detail_image: {
    lastHolds: ['order'],
    fields: {
      source_detail_id: 'Int32',
      /** The large picture. */
      photo_id: 'Int32',
      /** The small one. */
      photo1_id: 'Int32',
      /** Place from 1, may have gaps. */
      order: 'Int32',
      id: 'Int32',
    },
    one: {
      source_detail: ['source_detail', 'source_detail_id'],
      photo: ['photo', 'photo_id'],
      photo1: ['photo', 'photo1_id'],
    },
  },
  /** Link of a content item and a screen. */
  source_detail_screen: {
    fields: {
      source_detail_id: 'Int32',
      screen_id: 'Int32',
      id: 'Int32',
    },
    one: {
      source_detail: ['source_detail', 'source_detail_id'],
      screen: ['screen', 'screen_id'],
    },
  },
  /** Class registered for the TV service. */
  statistique_educatrice: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  system_monitor: {
    fields: {
      id: 'Int32',
    },
  },
  /** TV screen template, with a thumbnail served by id. */
  template: {
    fields: {
      title: 'String',
      /** Several lines. */
      description: 'String',
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  users: {
    fields: {
      id: 'Int32',
    },
  },
  /** Class registered for the TV service. */
  version3: {
    fields: {
      id: 'Int32',
    },
  },
});
