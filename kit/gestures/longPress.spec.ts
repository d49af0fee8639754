import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { LongPress } from './longPress.ts';

const heard: string[] = [];
@Component({
  imports: [LongPress],
  template: `<button (longPress)="hear('long')" (click)="hear('click')">Léa</button>`,
})
class Card {
  protected hear(what: string): void {
    heard.push(what);
  }
}

const press = (type: string, x = 0) =>
  Object.assign(new Event(type, { bubbles: true, cancelable: true }), { button: 0, clientX: x, clientY: 0 });

test.each([
  ['held for 600 ms', ['pointerdown', 600, 'pointerup', 'click'], ['long']],
  ['released before', ['pointerdown', 599, 'pointerup', 'click', 100], ['click']],
  [
    'two short presses',
    ['pointerdown', 300, 'pointerup', 'click', 'pointerdown', 400, 'pointerup', 'click'],
    ['click', 'click'],
  ],
  ['a list scrolled under the finger', ['pointerdown', 'move', 700, 'pointerup'], []],
  [
    'the menu that a phone shows by itself',
    ['pointerdown', 500, 'contextmenu', 200, 'pointerup', 'click'],
    ['long'],
  ],
  ['the menu key, then Enter', ['contextmenu', 'enter'], ['long', 'click']],
])('long press: %s', (_, steps, expected) => {
  vi.useFakeTimers();
  heard.length = 0;
  const fixture = TestBed.createComponent(Card);
  fixture.detectChanges();
  const button = fixture.nativeElement.querySelector('button') as HTMLElement;
  for (const step of steps) {
    if (typeof step === 'number') vi.advanceTimersByTime(step);
    else if (step === 'enter') button.click();
    else button.dispatchEvent(step === 'move' ? press('pointermove', 30) : press(step));
  }
  // The last finger comes up too: the files that follow share the window.
  vi.runAllTimers();
  vi.useRealTimers();
  expect(heard).toEqual(expected);
});
