import type { Entity } from '#domain/entities/index';
import { inkOn } from '#kit/colour/colour';
import { color } from '../../../common/texts.ts';

export interface Couleurs {
  readonly background: string;
  readonly color: string;
}

/** Hours whose code has no colour of its own. */
export const vert = '#91D050';

/** The colours of a schedule code as a style; its letters can be read whatever the client has chosen. */
export function couleursDe(
  code: Pick<Entity<'horairecode'>, 'color' | 'font_color'> | null | undefined,
  sansCouleur = '#ffffff',
): Couleurs {
  const background = color(code?.color || sansCouleur);
  return { background, color: inkOn(background, code?.font_color ? color(code.font_color) : undefined) };
}
