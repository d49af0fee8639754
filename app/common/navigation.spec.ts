import { TestBed } from '@angular/core/testing';
import { Navigation } from './navigation.ts';

test('the way back from a screen leads to the one before, and from the one that opened first to the menus', () => {
  location.hash = '#!/account';
  const back = vi.spyOn(history, 'back').mockReturnValue();
  const navigation = TestBed.inject(Navigation);
  navigation.back();
  expect([navigation.current().path, back.mock.calls.length]).toEqual(['/', 0]);
  navigation.go('/account');
  navigation.back();
  navigation.back();
  expect(back).toHaveBeenCalledOnce();
  dispatchEvent(new PopStateEvent('popstate'));
  back.mockClear();
  navigation.back();
  expect(back).toHaveBeenCalledOnce();
});
