import { TestBed } from '@angular/core/testing';
import { HttpFailure } from '#kit/http/http';
import { ConfirmDialog } from '../../common/confirmDialog.ts';
import { Attachments } from './attachments.ts';

test.each([
  [400, "Ce type de fichier n'est pas accepté.", /pas accepté/],
  [413, 'HTTP 413', /trop gros/],
  [0, 'Aucune réponse du serveur', /essayez à nouveau/],
])(
  'a file that was not attached (%i): its owner learns whether to try again',
  async (status, words, told) => {
    const show = vi.spyOn(TestBed.inject(ConfirmDialog), 'show').mockResolvedValue(undefined as never);
    const addAttachedFile = vi.fn().mockRejectedValue(new HttpFailure(status, null, words));
    const page = TestBed.createComponent(Attachments);
    page.componentRef.setInput('files', []);
    page.componentRef.setInput('service', { addAttachedFile, deleteAttachedFile: async () => true });
    page.componentRef.setInput('owner', async () => 7);
    await page.whenStable();
    const chooser = (page.nativeElement as HTMLElement).querySelector('input')!;
    Object.defineProperty(chooser, 'files', { value: [new File(['…'], 'plan.pdf')] });
    chooser.dispatchEvent(new Event('change'));
    await vi.waitFor(() => expect(show).toHaveBeenCalledWith(expect.stringMatching(told)));

    // It may have arrived all the same: the server knows it by its key.
    await page.whenStable();
    chooser.dispatchEvent(new Event('change'));
    await vi.waitFor(() => expect(addAttachedFile).toHaveBeenCalledTimes(2));
    const [first, second] = addAttachedFile.mock.calls.map(([, , , requestId]) => requestId as unknown);
    expect(first).toEqual(expect.any(String));
    expect(second).toBe(first);

    // It had arrived, and its owner has taken it away since.
    await page.whenStable();
    page.componentRef.setInput('files', [{ id: 1, fileName: 'plan.pdf' }]);
    await page.whenStable();
    (page.nativeElement as HTMLElement).querySelector<HTMLElement>('li button:last-child')!.click();
    await page.whenStable();
    chooser.dispatchEvent(new Event('change'));
    await vi.waitFor(() => expect(addAttachedFile).toHaveBeenCalledTimes(3));
    expect(addAttachedFile.mock.lastCall![3]).not.toBe(first);
  },
);
