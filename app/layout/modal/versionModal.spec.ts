import { TestBed } from '@angular/core/testing';
import { Common } from '../../common/common.ts';
import { type Version, VersionModal } from './versionModal.ts';

const base: Version = { courante: false, message: 'm', isThereANewVersion: true, bloquer: false };

afterEach(() => void (window.device = undefined));

test.each<[string, Partial<Version>, 'ios' | 'android' | undefined, string[]]>([
  ['no newer version', { isThereANewVersion: false }, 'ios', ['OK']],
  ['a newer one on an iPhone', {}, 'ios', ['APPLE STORE', 'CONTINUER']],
  ['a required one on an iPhone', { bloquer: true }, 'ios', ['APPLE STORE']],
  ['a newer one on Android', {}, 'android', ['PLAY STORE', 'CONTINUER']],
  ['a newer one in a browser, also that of an iPad', {}, undefined, ['ACTUALISER']],
])('%s', async (_, version, application, expected) => {
  window.device = application && ({ database: {} } as never);
  const common = TestBed.inject(Common);
  void common.showUibModal(VersionModal, { ...base, ...version }, { box: true });
  TestBed.tick();
  common.sendOptions({ isIos: application !== 'android', isAndroid: application === 'android' });
  TestBed.tick();
  const buttons = document.querySelectorAll('.cdk-overlay-container button');
  expect([...buttons].map((button) => button.textContent!.trim())).toEqual(expected);
});
