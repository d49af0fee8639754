import { day, demo } from '../demo.ts';
import { scene, type SceneName } from './figures/scene.ts';

const [large, small] = [1, 2];
const templates = [
  ['Complet', "Photos, menu, messages et alertes.\nPour l'entrée et le vestiaire."],
  ['Photos', "Les photos en grand, avec les messages.\nPour la salle d'attente."],
  ['Menu', 'Le menu en grand, avec les photos.\nPour la cuisine et la salle à manger.'],
] as const;

const semaines = [
  {
    lundi: 'Crème de légumes\nPâté chinois\nCompote de pommes',
    mardi: 'Crudités\nSpaghettis sauce aux lentilles\nYogourt et petits fruits',
    mercredi: 'Soupe aux tomates\nFilet de sole et riz\nMelon',
    jeudi: 'Salade de concombres\nPoulet au four et couscous\nMuffin aux bananes',
    vendredi: 'Bâtonnets de légumes\nPizza maison\nSalade de fruits',
  },
  {
    lundi: 'Soupe poulet et nouilles\nOmelette au fromage\nPoires',
    mardi: 'Crudités\nChili végétarien\nPouding au riz',
    mercredi: 'Crème de carottes\nPain de viande et purée\nClémentines',
    jeudi: 'Salade verte\nMacaroni à la viande\nYogourt',
    vendredi: 'Soupe aux légumes\nQuesadillas au poulet\nAnanas',
  },
] as const;

/** Two wall screens with something to show. The coordinating office has none. */
export default demo(600_000, (d) => {
  if (d.client === 'bureau') return;
  for (const id of [large, small]) d.add('photo_size', { id });
  const [complet] = templates.map(([title, description]) => d.add('template', { title, description }).id);
  const [information, alerte, menu, photos] = (
    [
      ['Information', 0],
      ['Alerte', 0],
      ['Menu', 1],
      ['Photos', 2],
    ] as const
  ).map(([description, type]) => d.add('source', { description, type }).id);
  const colours = (zone: 'message' | 'alerte' | 'menu' | 'meteo', ground: string) => ({
    [`${zone}_text_color`]: '#ffffff',
    [`${zone}_background_color`]: ground,
    [`${zone}_opacity`]: 90,
  });
  const screens = ['Entrée principale', 'Salle à manger'].map((description, i) =>
    d.add('screen', {
      description,
      register_id: d.guid(),
      active: !i,
      template_id: complet,
      emplacement_meteo: d.one('weather_mm_current', {})?.id,
      anniversaire: true,
      arrivee: true,
      ...colours('message', '#0b6b6e'),
      ...colours('alerte', '#b3261e'),
      ...colours('menu', '#145a8c'),
      ...colours('meteo', '#1d2b28'),
    }),
  );
  const add = (source_id: number | null | undefined, from: number, to: number | null, more: object = {}) => {
    const detail = d.add('source_detail', {
      source_id,
      date_debut: day(from),
      date_fin: to === null ? null : day(to),
      periodicite: 1,
      text_color: '#FFF',
      background_color: '#000',
      ...more,
    });
    for (const { id } of screens)
      d.add('source_detail_screen', { source_detail_id: detail.id, screen_id: id });
    return detail.id;
  };

  add(information, -3, 10, {
    message: 'La sortie à la bibliothèque a lieu vendredi matin : arrivez avant 9 h!',
  });
  add(information, -40, -20, { message: 'Bienvenue aux nouvelles familles.' });
  add(alerte, -1, 5, { message: 'Un cas de conjonctivite a été signalé. Surveillez les yeux rouges.' });
  const menus = add(menu, -7, null, { display_type: 1 });
  for (const [i, semaine] of semaines.entries())
    d.add('source_detail_calendrier', { source_detail_id: menus, semaine: i + 1, ...semaine });
  const serie = add(photos, -5, null);
  for (const [i, name] of (['Soleil', 'Ballons'] satisfies SceneName[]).entries()) {
    const photo1 = scene(name).toString('base64');
    const [photo_id, photo1_id] = [large, small].map(
      (photo_size_id) => d.add('photo', { photo_size_id, photo1 }).id,
    );
    d.add('source_detail_image', {
      source_detail_id: serie,
      order: i + 1,
      photo_id,
      photo1_id,
    });
  }
});
