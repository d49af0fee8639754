/** No weather service here: what a day of this season is like, another one each day and in each city. */
export function weatherOf(city: string, at = new Date()) {
  const day = Math.floor((at.getTime() - at.getTimezoneOffset() * 60_000) / 86_400_000);
  const chance = (what: string) => chanceOf(`${city} ${what} ${day}`);
  const season = -Math.cos(((day % 365.25) / 365.25 - 0.05) * 2 * Math.PI);
  const hour = -Math.cos(((at.getHours() - 3) / 24) * 2 * Math.PI);
  const degree = Math.round(5 + 15 * season + 4 * hour + 8 * (chance('degree') - 0.5));
  const wind = Math.round(5 + 30 * chance('wind'));
  const sky = skies[Math.floor(chance('sky') * skies.length)]!;
  const wet = sky === 'rain' && degree < 1 ? 'snow' : sky;
  return {
    degree: `${degree}`,
    feelslike: `${Math.round(degree - (degree < 10 ? wind / 5 : -1))}`,
    forecast: forecasts[wet],
    humidity: `${Math.round((wet === 'sun' ? 40 : 65) + 25 * chance('humidity'))}`,
    windSpeed: `${wind}`,
    icon: wet,
  };
}

const skies = ['sun', 'sun', 'cloud', 'clouds', 'rain'] as const;
const forecasts = {
  sun: 'Ensoleillé',
  cloud: 'Passages nuageux',
  clouds: 'Nuageux',
  rain: 'Averses',
  snow: 'Neige',
};

/** Between 0 and 1, always the same for the same text. */
function chanceOf(text: string): number {
  let hash = 2166136261;
  for (const sign of text) hash = Math.imul(hash ^ sign.codePointAt(0)!, 16777619);
  return ((hash ^ (hash >>> 15)) >>> 0) / 2 ** 32;
}
