import { computed, signal } from '@angular/core';
import { readStored, writeStored } from '../../../../bridge/storage.ts';
import { media } from '../../../../kit/media/media.ts';

/**
 * Which parts of a file show: the drawer with its menu, and one section beside it, or the photo. Narrow windows have room
 * for one of them at a time.
 */
export class Tiroir {
  /** The window has room for both. */
  readonly isWide = media('(min-width: 992px)');
  readonly drawerExtended = signal(!this.isWide() || stored().drawerExtended !== false);
  readonly photoSelected = signal(false);
  private readonly selected = signal<number | null>(this.isWide() ? 0 : null);
  /** None while the photo shows. */
  readonly selectedSection = computed(() =>
    this.photoSelected() ? null : (this.selected() ?? (this.isWide() ? 0 : null)),
  );
  readonly showDrawer = computed(() => this.isWide() || this.drawerExtended());
  readonly showContent = computed(() => this.isWide() || !this.drawerExtended());

  selectMenu(id: number): void {
    this.photoSelected.set(false);
    this.selected.set(id);
    if (!this.isWide()) this.drawerExtended.set(false);
    this.remember();
  }

  selectPhotoMenu(): void {
    this.photoSelected.set(true);
    this.selected.set(null);
    this.remember();
  }

  toggle(): void {
    this.drawerExtended.update((extended) => !extended);
    this.photoSelected.set(false);
    this.selected.update((id) => id ?? 0);
    this.remember();
  }

  /** On a narrow window a section leads back to the menu. */
  back(): boolean {
    if (this.isWide() || this.drawerExtended()) return false;
    this.toggle();
    return true;
  }

  private remember(): void {
    const options = {
      ...stored(),
      drawerExtended: this.drawerExtended(),
      selectedSectionId: this.selected() ?? 0,
    };
    writeStored('enfantAffName', JSON.stringify(options));
  }
}

interface Options {
  readonly drawerExtended?: boolean;
  readonly selectedPhoto?: boolean;
  readonly selectedSectionId?: number;
}

function stored(): Options {
  try {
    return { selectedPhoto: false, ...(JSON.parse(readStored('enfantAffName') ?? '{}') as Options) };
  } catch {
    return { selectedPhoto: false };
  }
}
