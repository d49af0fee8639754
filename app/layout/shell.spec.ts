import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Navigation, routeParams } from '../common/navigation.ts';
import { Database } from '../services/database.ts';
import { Datacontext } from '../services/datacontext.ts';
import { Security } from '../services/security.ts';
import { Progress } from './progress.ts';
import { SCREENS } from './screen.ts';
import { Session } from './session.ts';
import { Shell } from './shell.ts';

const made: (string | undefined)[] = [];

@Component({ template: '<button>Suivant</button>' })
class Screen {
  constructor() {
    made.push(routeParams()['id']);
  }
}

vi.stubGlobal(
  'ResizeObserver',
  class {
    observe() {}
    disconnect() {}
  },
);

function start() {
  const database = {
    isOnline: signal(true),
    isDatabaseLoaded: signal(true),
    isOfflineEnabled: signal(false),
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: Database, useValue: database },
      {
        provide: Datacontext,
        useValue: { database, opened: Promise.resolve(), isOfflineLoaded: signal(false) },
      },
      { provide: Session, useValue: { state: signal('open') } },
      { provide: SCREENS, useValue: { journal: async () => Screen, enfant: async () => Screen } },
    ],
  });
  vi.spyOn(TestBed.inject(Security), 'isUserInRoles').mockReturnValue(true);
  const navigation = TestBed.inject(Navigation);
  const shell = TestBed.createComponent(Shell);
  const draw = async () => {
    shell.detectChanges();
    await new Promise((done) => setTimeout(done));
  };
  return { navigation, draw, page: shell.nativeElement as HTMLElement };
}

test('a screen whose address was left before it could be drawn is never made', async () => {
  const { navigation, draw } = start();
  navigation.go('/journal/12');
  await draw();
  // Its file has come, and a notification is tapped before the page is drawn again.
  navigation.go('/enfant/7');
  await draw();
  expect(made).toEqual([]);
  await draw();
  expect(made).toEqual(['7']);
});

test('whoever works by keyboard goes on where she was once the page is uncovered', async () => {
  const { navigation, draw, page } = start();
  document.body.append(page);
  navigation.go('/enfant/8');
  await draw();
  await draw();
  const button = page.querySelector('main button') as HTMLElement;
  button.focus();
  const uncover = TestBed.inject(Progress).cover();
  await draw();
  button.blur(); // as browsers do to what is hidden
  uncover();
  await draw();
  expect(document.activeElement).toBe(button);
});
