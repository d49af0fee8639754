import { Component } from '@angular/core';

/** The outer application: sign-in, session, menus and the frame of the daily work. */
@Component({ selector: 'app-root', template: '<main></main>' })
export class App {}
