import { computed, signal } from '@angular/core';
import { readStored, writeStored } from '#bridge/storage';
import { media } from '#kit/media/media';

/** Where the device remembers how its user likes a kind of file. */
type Key = 'enfantAffName' | 'employeAffName' | 'place05AffName' | 'userAffName';

/**
 * Which parts of a file show: the drawer with its menu, and one section beside it, or the photo. Narrow windows have room
 * for one of them at a time.
 */
export class Tiroir {
  private readonly key: Key;
  private readonly first: number;
  /** The window has room for both. */
  readonly isWide = media('(min-width: 992px)');
  readonly drawerExtended;
  readonly photoSelected = signal(false);
  private readonly selected;
  /** None while the photo shows. */
  readonly selectedSection = computed(() =>
    this.photoSelected() ? null : (this.selected() ?? (this.isWide() ? this.first : null)),
  );
  readonly showDrawer = computed(() => this.isWide() || this.drawerExtended());
  readonly showContent = computed(() => this.isWide() || !this.drawerExtended());

  /** `first`: the section on which the file opens. */
  constructor(key: Key, first = 0) {
    this.key = key;
    this.first = first;
    this.drawerExtended = signal(!this.isWide() || this.stored().drawerExtended !== false);
    this.selected = signal<number | null>(this.isWide() ? first : null);
  }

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
    this.selected.update((id) => id ?? this.first);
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
      ...this.stored(),
      drawerExtended: this.drawerExtended(),
      selectedSectionId: this.selected() ?? 0,
    };
    writeStored(this.key, JSON.stringify(options));
  }

  private stored(): Options {
    try {
      return { selectedPhoto: false, ...(JSON.parse(readStored(this.key) ?? '{}') as Options) };
    } catch {
      return { selectedPhoto: false };
    }
  }
}

interface Options {
  readonly drawerExtended?: boolean;
  readonly selectedPhoto?: boolean;
  readonly selectedSectionId?: number;
}
