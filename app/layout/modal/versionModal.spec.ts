import { TestBed } from '@angular/core/testing';
import { Common } from '../../common/common.ts';
import { type Version, VersionModal } from './versionModal.ts';

const base: Version = { courante: false, message: 'm', isThereANewVersion: true, bloquer: false };

test.each<[string, Partial<Version>, 'ios' | 'android' | undefined, string[]]>([
  ['no newer version', { isThereANewVersion: false }, 'ios', ['OK']],
  ['a newer one on an iPhone', {}, 'ios', ['APPLE STORE', 'CONTINUER']],
  ['a required one on an iPhone', { bloquer: true }, 'ios', ['APPLE STORE']],
  ['a newer one on Android', {}, 'android', ['PLAY STORE', 'CONTINUER']],
  ['a newer one in a browser', {}, undefined, ['ACTUALISER']],
])('%s', async (_, version, device, expected) => {
  const common = TestBed.inject(Common);
  void common.showUibModal(VersionModal, { ...base, ...version }, { box: true });
  TestBed.tick();
  common.sendOptions({ isIos: device === 'ios', isAndroid: device === 'android' });
  TestBed.tick();
  const buttons = document.querySelectorAll('.cdk-overlay-container button');
  expect([...buttons].map((button) => button.textContent!.trim())).toEqual(expected);
});
