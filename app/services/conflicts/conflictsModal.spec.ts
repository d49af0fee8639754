import { DialogRef } from '@angular/cdk/dialog';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { Modal } from '../../common/modal/modal.ts';
import { ConflictsModal } from './conflictsModal.ts';
import { placeQuestion } from './questions.ts';

test('both texts stay where their field is too short for them: their reader shortens them first', async () => {
  const close = vi.fn();
  const question = placeQuestion('note', 'Carte reçue.', 'Cours en mai.', { note: 20 });
  TestBed.configureTestingModule({
    providers: [
      { provide: Modal, useValue: new Modal([question], close) },
      { provide: DialogRef, useValue: { keydownEvents: new Subject() } },
    ],
  });
  const fixture = TestBed.createComponent(ConflictsModal);
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  const save = [...page.querySelectorAll('button')].find((one) => one.textContent.includes('Enregistrer'))!;
  expect(save.disabled).toBe(true);
  expect(page.textContent).toContain('Trop long de 6 caractères.');
  const field = page.querySelector('textarea')!;
  expect(field.value).toBe('Carte reçue.\nCours en mai.');
  field.value = 'Carte reçue, cours 5';
  field.dispatchEvent(new Event('input'));
  await fixture.whenStable();
  save.click();
  expect(close).toHaveBeenCalledWith(['Carte reçue, cours 5']);
});
