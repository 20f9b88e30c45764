// Runs a TypeScript program of this project in Node: bundles it and imports the result.
// Usage: node scripts/run.mjs dev/start.ts [arguments]
import { mkdirSync, rmSync } from 'node:fs';
import { join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { onEnding } from './ending.mjs';
import { root } from './install.mjs';

// esbuild is sure to be there only now, after install.mjs has run.
const { build } = await import('esbuild');
const [entry, ...rest] = process.argv.slice(2);
if (!entry) {
    console.error('Usage: node scripts/run.mjs <file.ts> [arguments]');
    process.exit(2);
}
// Inside node_modules, so that the bundle finds the installed packages. Each process has a folder of its own, so that
// runs do not overwrite each other.
const outdir = join(root, 'node_modules', '.cache', 'ombrix-run', String(process.pid));
mkdirSync(outdir, { recursive: true });
process.on('exit', () => rmSync(outdir, { recursive: true, force: true }));
// The folder is removed on "exit", which a signal alone does not cause.
onEnding((signal) => process.exit(128 + signal));
const outfile = join(outdir, 'program.mjs');
await build({
    absWorkingDir: root,
    entryPoints: [resolve(entry)],
    outfile,
    bundle: true,
    platform: 'node',
    format: 'esm',
    target: 'node20',
    packages: 'external',
    alias: { '@': join(root, 'src') },
    resolveExtensions: ['.web.ts', '.web.tsx', '.ts', '.tsx', '.mjs', '.js', '.json'],
    sourcemap: 'inline',
    jsx: 'automatic',
    logLevel: 'warning',
});
process.argv = [process.argv[0], resolve(entry), ...rest];
process.setSourceMapsEnabled(true);
await import(pathToFileURL(outfile).href);
