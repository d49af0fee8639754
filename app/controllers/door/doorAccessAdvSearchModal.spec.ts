import { DialogRef } from '@angular/cdk/dialog';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { Modal } from '../../common/modal/modal.ts';
import { Datacontext } from '../../services/datacontext.ts';
import { DoorAccessAdvSearchModal } from './doorAccessAdvSearchModal.ts';
import { DoorService } from './service/doorService.ts';

test('the chosen door is still in sight in a week in which nobody came to it', async () => {
  const getDoors = vi
    .fn()
    .mockResolvedValue([])
    .mockResolvedValueOnce([{ id: 4, description: 'Cour' }]);
  const advSearch = vi.fn().mockResolvedValue([]);
  TestBed.configureTestingModule({
    providers: [
      { provide: Modal, useValue: new Modal({ installationId: 1 }, () => undefined) },
      { provide: DialogRef, useValue: { keydownEvents: new Subject() } },
      { provide: Datacontext, useValue: { installation: { getLocalById: () => null } } },
      { provide: DoorService, useValue: { getDoors, advSearch } },
    ],
  });
  const fixture = TestBed.createComponent(DoorAccessAdvSearchModal);
  const page = fixture.nativeElement as HTMLElement;
  const doors = () =>
    [...page.querySelectorAll<HTMLElement>('.pills button')].map((one) => [
      one.textContent.trim(),
      one.ariaPressed,
    ]);
  await vi.waitFor(() => expect(doors()).toHaveLength(2));
  page.querySelector<HTMLElement>('.pills button')!.click();
  await vi.waitFor(() => expect(advSearch.mock.lastCall![1]).toMatchObject({ doorId: 4 }));
  await fixture.whenStable();
  expect(doors()).toEqual([
    ['Cour', 'true'],
    ['Toutes', 'false'],
  ]);
});
