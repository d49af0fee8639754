/**
 * A file that the application brings along: a lost connection doesn't keep it away. What doesn't come in time, as through a
 * phone that changes its antenna, is asked for once more.
 */
export async function ownFile(url: string, patience = 20_000): Promise<string> {
  const ask = async () => {
    const answer = await fetch(url, { signal: AbortSignal.timeout(patience) });
    if (!answer.ok) throw new Error(`${url}: ${answer.status}`);
    return answer.text();
  };
  return ask().catch(ask);
}
