/** Whether dark text reads better than white on the colour `#rrggbb`. */
export function isTooLight(colour: string): boolean {
  const [red, green, blue] = [1, 3, 5].map((at) => parseInt(colour.slice(at, at + 2), 16));
  return (red * 299 + green * 587 + blue * 114) / 1000 > 200;
}
