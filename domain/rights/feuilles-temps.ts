import type { feuillesTemps as types } from '../entities/feuilles-temps.ts';
import { own, rights, setting, staff, timesheetManagers, type Right } from './model.ts';

const sheet: Right = { read: [own(), timesheetManagers], change: [own(), timesheetManagers] };

/** Who reads and changes timesheets and hour banks. */
export const feuillesTemps = rights<typeof types>({
  banque: { read: [staff()], change: [timesheetManagers] },
  banque_calcul: { read: [staff()], change: [timesheetManagers] },
  educatrice_banque: { read: [own(), timesheetManagers], change: [timesheetManagers] },
  presence_ft: {
    read: sheet.read,
    change: [own().except('approuve_cpe', 'note_cpe'), timesheetManagers],
  },
  presence_ft_approbation: { read: sheet.read, change: [own().adding, timesheetManagers] },
  presence_ft_ligne: sheet,
  presence_ft_repas: setting,
});
