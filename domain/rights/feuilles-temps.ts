import { droit } from '../entities/codes.ts';
import type { feuillesTemps as types } from '../entities/feuilles-temps.ts';
import { own, rights, staff, timesheetManagers, unused, type Right } from './model.ts';

/** Whoever fills in her timesheet sees which banks there are, and managers everybody's. */
const bank: Right = { read: [staff(droit.feuillesTemps, droit.bureau)], change: [timesheetManagers] };
/** The office opens the screen too, and has a timesheet of its own there. */
const mine = own(droit.feuillesTemps, droit.bureau);
const sheet: Right = {
  read: [own(), timesheetManagers],
  change: [mine, timesheetManagers],
};

/** Who reads and changes timesheets and hour banks. */
export const feuillesTemps = rights<typeof types>({
  banque: bank,
  banque_calcul: bank,
  educatrice_banque: { read: sheet.read, change: [timesheetManagers] },
  presence_ft: {
    read: sheet.read,
    change: [mine.except('approuve_cpe', 'note_cpe'), timesheetManagers],
  },
  // A submission takes the hours over into the official timesheet: a mere row would close it without them.
  presence_ft_approbation: { read: sheet.read, change: [] },
  presence_ft_ligne: sheet,
  presence_ft_repas: unused,
});
