import { TestBed } from '@angular/core/testing';
import { Choices } from '../../../../common/choices.ts';
import { Common } from '../../../../common/common.ts';
import { ConfirmDialog } from '../../../../common/confirmDialog.ts';
import { Datacontext } from '../../../../services/datacontext.ts';
import { DocumentSignatureService } from '../../service/documentSignatureService.ts';
import type { Dossier } from '../dossier.ts';
import { Signataire } from './signataire.ts';

afterEach(() => vi.useRealTimers());

test('who has only read a document does not load the file anew at every tap for the rest of the day', async () => {
  vi.useFakeTimers();
  const provide = (type: unknown, useValue: object) => ({ provide: type, useValue });
  TestBed.configureTestingModule({
    providers: [
      provide(Choices, {}),
      provide(Common, { openAsked: (asked: Promise<string | undefined>) => asked }),
      provide(ConfirmDialog, { show: async () => 'ok' }),
      provide(Datacontext, { enfant: { countSignatures: () => 1 } }),
      provide(DocumentSignatureService, { signForm: async () => '/signature' }),
    ],
  });
  const reload = vi.fn().mockResolvedValue(undefined);
  const dossier = { id: 'léa', isParent: true, reload } as unknown as Dossier;
  const signataire = TestBed.runInInjectionContext(() => new Signataire(dossier));
  await signataire.sign({ aSigner: {} as never });
  for (let tap = 0; tap < 100; tap++) {
    document.dispatchEvent(new Event('pointerdown'));
    await vi.advanceTimersByTimeAsync(5000);
  }
  expect(reload).toHaveBeenCalled();
  expect(reload.mock.calls.length).toBeLessThan(50);
});
