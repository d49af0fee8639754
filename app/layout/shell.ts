import { Component } from '@angular/core';

/** The frame of every screen: title bar, menus, progress, status line. */
@Component({ selector: 'app-root', template: '<main></main>' })
export class Shell {}
