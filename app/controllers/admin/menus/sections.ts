import { fold } from '#kit/text/fold';
import type { Route } from '../../../common/routes.ts';
import { groups } from '../../../common/routes.ts';
import {
  employeSection,
  horaireSection,
  portesSection,
  presenceFtSection,
  pucesSection,
  settingsSection,
  tableSection,
} from '../../../common/sections.ts';

interface SectionMenuOptions {
  readonly title: string;
  readonly group: number;
  readonly sections: readonly string[];
  /** Sections stand in their own order, not by name. */
  readonly ordered?: boolean;
  /** Entries are sorted as people read: "É" beside "E". */
  readonly folded?: boolean;
  /** The title says enough: sections show no heading. */
  readonly plain?: boolean;
}

/** By the name of the route. */
export const sectionMenus: Readonly<Record<string, SectionMenuOptions>> = {
  settingsMenu: {
    title: 'Paramètres',
    group: groups.administration.id,
    sections: settingsSection,
    ordered: true,
  },
  paramsdg: { title: 'Listes', group: groups.ziv.id, sections: tableSection, folded: true },
  employeMenu: { title: 'Employés', group: groups.employe.id, sections: employeSection, plain: true },
  horaireMenu: { title: 'Horaire', group: groups.employe.id, sections: horaireSection, plain: true },
  presenceFtMenu: { title: 'Temps', group: groups.employe.id, sections: presenceFtSection, plain: true },
  portesMenu: { title: 'Portes', group: groups.ziv.id, sections: portesSection, plain: true },
  pucesMenu: { title: 'Puces', group: groups.ziv.id, sections: pucesSection, plain: true },
};

interface MenuSection {
  readonly name: string;
  readonly entries: readonly Route[];
}

/** What a menu screen lists: the sections in which the user may open something, each with its entries. */
export function sectionsOf(
  routes: readonly Route[],
  { sections, ordered, folded }: Pick<SectionMenuOptions, 'sections' | 'ordered' | 'folded'>,
): readonly MenuSection[] {
  const key = ({ config: { title } }: Route) => (folded ? fold(title) : (title?.toLowerCase() ?? '\uffff'));
  return (ordered ? sections : sections.toSorted())
    .map((name) => ({
      name,
      entries: routes
        .filter(({ config }) => config.settings.section === name)
        .sort((a, b) => (key(a) < key(b) ? -1 : key(a) > key(b) ? 1 : 0)),
    }))
    .filter(({ entries }) => entries.length);
}
