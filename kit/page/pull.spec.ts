import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { onPull } from './pull.ts';

let refreshed = 0;

@Component({ selector: 'app-pulled', template: '<ul style="overflow: auto"><li>Léa</li></ul>' })
class Pulled {
  constructor() {
    onPull(() => refreshed++);
  }
}

const at = (clientX: number, clientY: number) => ({ clientX, clientY }) as Touch;
const touch = (type: string, fields: object) => Object.assign(new Event(type, { bubbles: true }), fields);

test.each([
  ['from its top downwards', 0, at(10, 200), 1],
  ['a little', 0, at(10, 60), 0],
  ['sideways', 0, at(200, 150), 0],
  ['a list that is scrolled', 40, at(10, 200), 0],
])('a finger pulls %s', (_, scrolled, end, expected) => {
  refreshed = 0;
  const page: HTMLElement = TestBed.createComponent(Pulled).nativeElement;
  page.querySelector('ul')!.scrollTop = scrolled;
  const child = page.querySelector('li')!;
  child.dispatchEvent(touch('touchstart', { touches: [at(10, 10)] }));
  child.dispatchEvent(touch('touchend', { changedTouches: [end] }));
  expect(refreshed).toBe(expected);
});
