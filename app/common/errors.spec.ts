import { TestBed } from '@angular/core/testing';
import { HttpFailure } from '#kit/http/http';
import { Common } from './common.ts';
import { Errors } from './errors.ts';
import { type Notification, events } from './events.ts';

test.each<[string, unknown, Partial<Notification> | undefined]>([
  ['an ordinary error', new Error('x'), { message: 'x', useToggleDetails: true }],
  ['one that was already shown', new Error('[Erreur] x'), undefined],
  ['no answer from the server', new HttpFailure(0, null, 'x'), { message: 'x', useToggleDetails: false }],
  [
    'no answer, wrapped',
    new Error('y', { cause: new HttpFailure(0, null, 'x') }),
    { message: 'y', useToggleDetails: false },
  ],
  ['a refused call', new HttpFailure(500, null, 'x'), { useToggleDetails: true }],
  ['something that is no error', 'x', { message: 'x' }],
])('%s', (_, error, expected) => {
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({ providers: [Errors] });
  const heard: Notification[] = [];
  TestBed.runInInjectionContext(() =>
    TestBed.inject(Common).on(events.tolvanexNotification, (notification) => heard.push(notification)),
  );
  TestBed.inject(Errors).handleError(error);
  expect(heard).toEqual(expected ? [expect.objectContaining({ type: 'error', ...expected })] : []);
});
