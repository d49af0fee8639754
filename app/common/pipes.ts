import { Pipe, type PipeTransform } from '@angular/core';
import { initiales } from './names.ts';
import * as texts from './texts.ts';

@Pipe({ name: 'minutesToHours' })
export class MinutesToHoursPipe implements PipeTransform {
  readonly transform = texts.minutesToHours;
}

@Pipe({ name: 'anciennete' })
export class AnciennetePipe implements PipeTransform {
  readonly transform = texts.anciennete;
}

@Pipe({ name: 'color' })
export class ColorPipe implements PipeTransform {
  readonly transform = texts.color;
}

@Pipe({ name: 'initiales' })
export class InitialesPipe implements PipeTransform {
  readonly transform = initiales;
}
