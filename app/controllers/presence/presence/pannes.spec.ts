import { TestBed } from '@angular/core/testing';
import { Demandes } from './demandes.ts';
import { Pannes } from './pannes.ts';

test('a page that stays open tells of a board that falls silent, and no longer once it is repaired', async () => {
  vi.useFakeTimers();
  const panne = (last_ping: string) => ({ description: 'Entrée', last_ping, ip: '10.0.0.8' });
  let pannes = [panne('2027-01-04T08:30:00')];
  TestBed.configureTestingModule({
    providers: [{ provide: Demandes, useValue: { ask: async () => pannes } }],
  });
  const fixture = TestBed.createComponent(Pannes);
  const page = fixture.nativeElement as HTMLElement;
  const later = async () => {
    await vi.advanceTimersByTimeAsync(5 * 60_000);
    TestBed.tick();
    return page.textContent.trim();
  };
  expect(await later()).toContain('Entrée');
  page.querySelector<HTMLElement>('.fermer')!.click();
  expect(await later()).toBe('');
  pannes = [panne('2027-01-04T11:00:00')];
  expect(await later()).toContain('Entrée');
  pannes = [];
  expect(await later()).toBe('');
  vi.useRealTimers();
});
