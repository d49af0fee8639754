import { Pipe, type PipeTransform } from '@angular/core';
import * as write from './write.ts';

@Pipe({ name: 'phonenumber' })
export class PhonenumberPipe implements PipeTransform {
  readonly transform = write.phonenumber;
}

@Pipe({ name: 'phonenumbernoext' })
export class PhonenumbernoextPipe implements PipeTransform {
  readonly transform = write.phonenumbernoext;
}

@Pipe({ name: 'nas' })
export class NasPipe implements PipeTransform {
  readonly transform = write.nas;
}

@Pipe({ name: 'toTime' })
export class ToTimePipe implements PipeTransform {
  readonly transform = write.toTime;
}

@Pipe({ name: 'toDayDesc' })
export class ToDayDescPipe implements PipeTransform {
  readonly transform = write.toDayDesc;
}
