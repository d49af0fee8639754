/**
 * New tokens in the place of older ones. Where the service renews refresh tokens too, the older one is worth nothing any
 * more: every tab, shell and frame, takes the new ones over.
 */
export interface Renewal {
  readonly replaced: string;
  readonly accessToken: string;
  readonly refreshToken: string;
  /** When the access token ends, in milliseconds; unknown where the service does not say it. */
  readonly expiry?: number;
}

/** Hears of renewals elsewhere; the result tells of one made here. */
export function shareRenewals(take: (renewal: Renewal) => void): (renewal: Renewal) => void {
  const channel = new BroadcastChannel('tolvanex-renewals');
  channel.onmessage = ({ data }: MessageEvent<Renewal>) => take(data);
  return (renewal) => channel.postMessage(renewal);
}

/**
 * Runs alone among all tabs. Whoever had to wait gives the news of the one before a moment to arrive. Never ask the user
 * anything inside: all the others would wait for her answer.
 */
export async function renewAlone<T>(lock: string, renew: () => Promise<T>): Promise<T> {
  const asked = performance.now();
  return navigator.locks.request(lock, async () => {
    if (performance.now() - asked > 20) await new Promise((resolve) => setTimeout(resolve, 50));
    return renew();
  });
}
