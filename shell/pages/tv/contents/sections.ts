/** The sections of what wall screens show: their texts, and the source that their contents belong to. */
export const sections = {
  message: {
    title: 'MESSAGES',
    one: 'MESSAGE',
    content: 'TV_MESSAGE',
    source: 'Information',
    zone: 'message',
    deletion: 'TV_DELETE_MESSAGE',
  },
  alert: {
    title: 'ALERTS',
    one: 'ALERT',
    content: 'TV_ALERT',
    source: 'Alerte',
    zone: 'alerte',
    deletion: 'TV_DELETE_ALERT',
  },
  menu: {
    title: 'MENUS',
    one: 'MENU_TV',
    content: 'TV_WEEK',
    source: 'Menu',
    zone: 'menu',
    deletion: 'TV_DELETE_MENU',
  },
  photo: {
    title: 'PHOTOS_IMAGES',
    one: 'PHOTO',
    content: 'PHOTOS_IMAGES',
    source: 'Photos',
    zone: null,
    deletion: 'TV_DELETE_PHOTO_FLOW',
  },
  birthday: { title: 'BIRTHDAYS', one: '', content: '', source: null, zone: null, deletion: '' },
} as const;

export type Section = keyof typeof sections;

/** Translation keys of the days, by the fields of a menu. */
export const days = {
  dimanche: 'SUNDAY',
  lundi: 'MONDAY',
  mardi: 'TUESDAY',
  mercredi: 'WEDNESDAY',
  jeudi: 'THURSDAY',
  vendredi: 'FRIDAY',
  samedi: 'SATURDAY',
} as const;
