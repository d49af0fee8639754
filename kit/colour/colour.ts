/** How bright the colour `#rrggbb` looks, from 0 to 1. */
function luminance(colour: string): number {
  const [red, green, blue] = channels(colour).map((channel) => {
    const part = channel / 255;
    return part <= 0.04045 ? part / 12.92 : ((part + 0.055) / 1.055) ** 2.4;
  });
  return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
}

/** Small letters of the one colour can be read on the other. */
function isReadable(ink: string, ground: string): boolean {
  const [dark, light] = [luminance(ink), luminance(ground)].sort((a, b) => a - b);
  return (light + 0.05) / (dark + 0.05) >= 4.5;
}

/** Whether dark text reads better than white on the colour `#rrggbb`. */
export const isTooLight = (colour: string): boolean => !isReadable('#ffffff', colour);

/** The wanted colour for letters where it can be read on the ground, else black or white. */
export const inkOn = (ground: string, wanted?: string): string =>
  wanted && isReadable(wanted, ground) ? wanted : isTooLight(ground) ? '#000000' : '#ffffff';

const channels = (colour: string): number[] => [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16));

const hues = [
  [15, 'rouge'],
  [45, 'orange'],
  [70, 'jaune'],
  [160, 'vert'],
  [195, 'turquoise'],
  [250, 'bleu'],
  [290, 'violet'],
  [345, 'rose'],
  [360, 'rouge'],
] as const;

/** What one calls the colour `#rrggbb`: "vert pâle". */
export function colourName(colour: string): string {
  const [red, green, blue] = channels(colour);
  const [most, least] = [Math.max(red, green, blue), Math.min(red, green, blue)];
  const light = (most + least) / 510;
  if (most - least < 24) {
    if (light > 0.97) return 'blanc';
    return light < 0.1 ? 'noir' : `gris ${light > 0.75 ? 'pâle' : light < 0.4 ? 'foncé' : 'moyen'}`;
  }
  const spread = most - least;
  const sector =
    most === red
      ? (green - blue) / spread
      : most === green
        ? 2 + (blue - red) / spread
        : 4 + (red - green) / spread;
  const hue = (sector * 60 + 360) % 360;
  const name = hues.find(([end]) => hue < end)![1];
  return light > 0.68 ? `${name} pâle` : light < 0.35 ? `${name} foncé` : name;
}
