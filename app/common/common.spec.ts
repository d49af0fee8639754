import { ErrorHandler } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Common } from './common.ts';
import { events } from './events.ts';

test('a handler that fails keeps nobody else from hearing', () => {
  const handleError = vi.fn();
  const heard = vi.fn();
  TestBed.configureTestingModule({ providers: [{ provide: ErrorHandler, useValue: { handleError } }] });
  const common = TestBed.inject(Common);
  const failure = new Error('x');
  TestBed.runInInjectionContext(() => {
    common.on(events.refresh, () => {
      throw failure;
    });
    common.on(events.refresh, heard);
  });
  common.broadcast(events.refresh);
  expect(heard).toHaveBeenCalledTimes(1);
  expect(handleError).toHaveBeenCalledWith(failure);
});

test('the tab of an address that is still asked for opens at the tap itself: Safari opens none later', async () => {
  const tab = {
    document: document.implementation.createHTMLDocument(),
    opener: window as unknown,
    close: vi.fn(),
    location: { replace: vi.fn() },
  };
  const open = vi.spyOn(window, 'open').mockReturnValue(tab as unknown as Window);
  const common = TestBed.inject(Common);
  let answer!: (url: string) => void;
  const opened = common.openAsked(new Promise<string>((resolve) => (answer = resolve)));
  expect(open).toHaveBeenCalledTimes(1);
  answer('https://signature.example/1');
  await opened;
  expect(tab.location.replace).toHaveBeenCalledWith('https://signature.example/1');
  expect(tab.opener).toBeNull();

  await expect(common.openAsked(Promise.reject(new Error('x')))).rejects.toThrow('x');
  expect(tab.close).toHaveBeenCalledTimes(1);
});
