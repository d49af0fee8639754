import { TestBed } from '@angular/core/testing';
import { Datacontext } from '../../../services/datacontext.ts';
import type { Personne } from '../jour/etat.ts';
import { Demandes } from '../presence/demandes.ts';
import { Declarations, declarationsOf } from './declarations.ts';

const declare = (personne_id: string, reponses: object = {}) => ({ personne_id, ...reponses }) as never;

test('one yes is enough to be careful, and the last declaration of a person holds', () => {
  const declarations = declarationsOf([
    declare('lea', { question_10: true }),
    declare('noe', { symptome: true }),
    declare('noe', { symptome: false }),
  ]);
  expect([...declarations]).toEqual([
    ['lea', 'notok'],
    ['noe', 'ok'],
  ]);
});

test('in the morning nobody is declared well by the declaration of the day before, with or without a network', async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 2, 17) });
  const getAllQuestionnaires = vi.fn(async () => [declare('lea')]);
  TestBed.configureTestingModule({
    providers: [
      { provide: Datacontext, useValue: { presence_histo: { getAllQuestionnaires } } },
      { provide: Demandes, useValue: { ask: async () => true } },
    ],
  });
  const declarations = TestBed.inject(Declarations);
  const lea = { id: 'lea' } as Personne;
  await declarations.load();
  expect(declarations.etat(lea)).toBe('ok');
  vi.setSystemTime(new Date(2026, 2, 3, 7));
  vi.advanceTimersByTime(10_000);
  expect(declarations.etat(lea)).toBeUndefined();
  await declarations.load();
  vi.advanceTimersByTime(60_000);
  expect(declarations.etat(lea)).toBe('ok');
  vi.useRealTimers();
});

test('declarations stay on the cards when a later load gets no answer', async () => {
  const ask = vi
    .fn()
    .mockResolvedValueOnce(true)
    .mockResolvedValueOnce(undefined)
    .mockResolvedValueOnce(false);
  const getAllQuestionnaires = async () => [declare('lea')];
  TestBed.configureTestingModule({
    providers: [
      { provide: Datacontext, useValue: { presence_histo: { getAllQuestionnaires } } },
      { provide: Demandes, useValue: { ask } },
    ],
  });
  const declarations = TestBed.inject(Declarations);
  for (const isShown of [true, true, false]) {
    await declarations.load();
    expect(declarations.isQuestionnaireActive()).toBe(isShown);
  }
});
