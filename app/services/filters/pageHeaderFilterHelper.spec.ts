import { TestBed } from '@angular/core/testing';
import { Datacontext } from '../datacontext.ts';
import { NetworkManager } from '../networkManager.ts';
import { PageHeaderFilterHelper, schoolYear } from './pageHeaderFilterHelper.ts';

test.each([
  ['2024-08-26', '2024-09-01', '2023-09-01', '2024-09-01'],
  ['2024-09-02', '2024-09-08', '2024-09-01', '2025-08-31'],
  ['2025-01-06', '2025-01-12', '2024-09-01', '2025-08-31'],
])('the week from %s to %s shows the groups of %s to %s', (from, to, start, end) => {
  const date = (text: string) => new Date(`${text}T12:00`);
  expect(schoolYear(date(from), date(to))).toEqual({ start, end });
});

test('the groups of a school year are asked for once, and again after a failure', async () => {
  const groups = ['Renards', 'écureuils'].map((nom) => ({ id: nom, nom }));
  const http = vi.fn(async () => ({ data: groups }));
  http.mockRejectedValueOnce(new Error('500'));
  TestBed.configureTestingModule({
    providers: [
      { provide: NetworkManager, useValue: { http } },
      { provide: Datacontext, useValue: { user_option: { getAll: async () => [] } } },
    ],
  });
  const helper = TestBed.inject(PageHeaderFilterHelper);
  const load = async (withArchive: boolean, month: number) => {
    const { GroupsPlusAll } = await helper.loadGroups(1, withArchive, new Date(2025, month, 10));
    return GroupsPlusAll.map(({ id }) => id);
  };
  await expect(load(false, 0)).rejects.toThrow('500');
  expect(await load(false, 0)).toEqual(['AllAlpha', 'écureuils', 'Renards', 'All']);
  await load(false, 5);
  expect(http).toHaveBeenCalledTimes(2);
  expect(await load(true, 5)).toContain('Archive');
  expect(http).toHaveBeenCalledTimes(3);
});
