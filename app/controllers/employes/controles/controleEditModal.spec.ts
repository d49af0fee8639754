import { TestBed } from '@angular/core/testing';
import { Common } from '../../../common/common.ts';
import { Datacontext } from '../../../services/datacontext.ts';
import { ControleEditModal } from './controleEditModal.ts';
import { ControlesService } from './controlesService.ts';

const controle = {
  id: 4,
  personneId: 'a',
  completeName: 'Roy Anne',
  dueDate: '2027-03-05T00:00:00',
  note: null,
  rappelStatut: 0,
  fonctionsId: [],
};

test('after a refused save the dialog stays, says why, and saves at the next try', async () => {
  const update = vi.fn().mockRejectedValueOnce(new Error('Refusé par le serveur')).mockResolvedValue(true);
  TestBed.configureTestingModule({
    providers: [
      { provide: ControlesService, useValue: { update, statutOptions: () => [] } },
      { provide: Datacontext, useValue: { validate: () => true } },
    ],
  });
  const tap = async (text: string) => {
    const button = await vi.waitFor(() => {
      const found = [...document.querySelectorAll('button')].findLast(
        (one) => one.textContent.trim() === text,
      );
      if (!found || found.disabled) throw new Error(`No button ${text}`);
      return found;
    });
    button.click();
  };
  const common = TestBed.inject(Common);
  const closed = common.showUibModal(ControleEditModal, { kind: 'secourismes', controle });
  await tap('Enregistrer');
  await vi.waitFor(() => expect(document.body.textContent).toContain('Refusé par le serveur'));
  await tap('OK');
  await tap('Enregistrer');
  expect(await closed).toBe(true);
  expect(update).toHaveBeenCalledTimes(2);
  expect(update.mock.lastCall!.slice(1)).toMatchObject([{ id: 4 }, { dueDate: new Date(2027, 2, 5) }]);
});
