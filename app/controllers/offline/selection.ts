import { etat } from '#domain/entities/codes';
import type { Entity } from '#domain/entities/index';
import { matches } from '#kit/text/fold';

type Milieu = Entity<'offline_param_mf'>;
type Site = Entity<'offline_param_installation'>;

/** The home daycares by their next visit, those without one at the end. Without `agent`, everybody's. */
export function milieuxOf(lines: readonly Milieu[], search: string, agent: string | null): Milieu[] {
  const isOwn = ({ milieu_familial: mf }: Milieu) =>
    !agent || mf?.agente_ped_id === agent || mf?.agente_conf_id === agent;
  const visit = ({ prochaine_visite }: Milieu) => prochaine_visite?.getTime() ?? Infinity;
  return lines
    .filter((line) => line.milieu_familial && isOwn(line) && matches(line.milieu_familial.nom, search))
    .sort((a, b) =>
      visit(a) === visit(b) ? byName(a.milieu_familial, b.milieu_familial) : visit(a) - visit(b),
    );
}

/** The active sites by name. */
export function sitesOf(lines: readonly Site[], search: string): Site[] {
  return lines
    .filter(({ installation }) => installation?.statut === etat.actif && installation.type === 0)
    .filter(({ installation }) => matches(installation!.nom, search))
    .sort((a, b) => byName(a.installation, b.installation));
}

/** Whether the next visit falls today (1 day), by tomorrow (2), and so on; a visit that was missed counts too. */
export function isWithin(
  { prochaine_visite }: Pick<Milieu, 'prochaine_visite'>,
  days: number,
  now: Date,
): boolean {
  const end = new Date(now.getFullYear(), now.getMonth(), now.getDate() + days);
  return !!prochaine_visite && prochaine_visite < end;
}

type Named = { readonly nom: string | null } | null;
const byName = (a: Named, b: Named) => (a?.nom ?? '').localeCompare(b?.nom ?? '', 'fr');
