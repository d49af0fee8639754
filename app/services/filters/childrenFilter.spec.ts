import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { getYearParameter } from '../../common/dates.ts';
import { Datacontext } from '../datacontext.ts';
import { ChildrenFilter } from './childrenFilter.ts';
import { PageHeaderFilterHelperNew } from './pageHeaderFilterHelperNew.ts';

test('a year whose children do not come gives way to the year that the list still shows', async () => {
  const [current, last] = getYearParameter();
  const helper = {
    archiveYear: signal(current),
    loadData: () => Promise.reject(new Error('Hors service')),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: Datacontext, useValue: { user_option: { getLocal: () => undefined } } },
      { provide: PageHeaderFilterHelperNew, useValue: helper },
    ],
  });
  const filtre = TestBed.runInInjectionContext(() => new ChildrenFilter());
  await expect(filtre.selectYear(last!)).rejects.toThrow('Hors service');
  expect(helper.archiveYear()).toBe(current);
});
