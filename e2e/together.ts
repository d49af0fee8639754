import { spawn } from 'node:child_process';

/** Runs scripts of the package side by side, as `node e2e/together.ts lint build`: each prints as a whole when it ends. */
function run(script: string): Promise<boolean> {
  const start = Date.now();
  const child = spawn('npm', ['run', '--silent', script], { stdio: ['ignore', 'pipe', 'pipe'] });
  const printed: Buffer[] = [];
  for (const stream of [child.stdout, child.stderr]) stream.on('data', (part: Buffer) => printed.push(part));
  return new Promise((resolve, reject) => {
    child.on('error', reject);
    child.on('close', (code) => {
      console.log(`\n> ${script} (${Math.round((Date.now() - start) / 1000)} s)`);
      process.stdout.write(Buffer.concat(printed));
      resolve(code === 0);
    });
  });
}

const passed = await Promise.all(process.argv.slice(2).map(run));
if (!passed.every(Boolean)) process.exitCode = 1;
