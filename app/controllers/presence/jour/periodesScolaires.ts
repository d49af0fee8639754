/** A period of the school day, whose times are dates of one and the same day. */
interface Periode {
  readonly heure_debutDateTime: Date | null;
  readonly heure_finDateTime: Date | null;
}

const minuteOf = (time: Date | null): number => (time ? time.getHours() * 60 + time.getMinutes() : NaN);

export const orderedService = <P extends Periode>(services: readonly P[]): P[] =>
  services.toSorted((a, b) => minuteOf(a.heure_debutDateTime) - minuteOf(b.heure_debutDateTime));

/** The period of now; between two periods the one before, and before the first one the first. */
export function getServiceNow<P extends Periode>(ordered: readonly P[], now: Date): P | null {
  const minute = minuteOf(now);
  const started = ordered.filter((service) => minuteOf(service.heure_debutDateTime) <= minute);
  return (
    started.find((service) => minuteOf(service.heure_finDateTime) >= minute) ??
    started.at(-1) ??
    ordered[0] ??
    null
  );
}
