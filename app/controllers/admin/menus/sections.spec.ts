import { routeGroups, routes } from '../../../common/routes.ts';
import { sectionMenus, sectionsOf } from './sections.ts';

function namesOf(name: string) {
  const menu = sectionMenus[name]!;
  const group = routeGroups.find(({ id }) => id === menu.group)!.name;
  const own = routes.filter(({ config }) => config.settings.group === group);
  return sectionsOf(own, menu).map((section) => [
    section.name,
    ...section.entries.map(({ config }) => config.title ?? config.settings.label),
  ]);
}

test('the settings stand in their own order, entries without a title last', () => {
  const menu = namesOf('settingsMenu');
  expect(menu.map(([name]) => name)).toEqual(['Général', 'Communication', 'Service de garde', 'Système']);
  expect(menu[1]!.slice(-2)).toEqual(['Groupe de contacts', 'Modèles de courriel']);
  expect(menu[2]!.slice(1)).toEqual([
    'Informations sur le service de garde',
    "Rapports d'inspection",
    'Événements',
  ]);
});

test('the lists stand by name, their entries as people read them', () => {
  const menu = namesOf('paramsdg');
  expect(menu.map(([name]) => name)).toEqual(['Employés', 'Enfants', 'Service de garde']);
  expect(menu[1]!.slice(1)).toEqual([
    "Groupe d'âges",
    'Groupes',
    'Liste des allergies',
    'Médicaments',
    'Services',
  ]);
});
