// Holds every file of src/ against the rules of the house. A part of the lint.
import { readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';
import { fileURLToPath } from 'node:url';
import { breaches, breachesBetween } from './house.mjs';

const source = fileURLToPath(new URL('../src', import.meta.url));
const files = new Map(
    readdirSync(source, { recursive: true })
        .filter((file) => /\.tsx?$/.test(file))
        .map((file) => [file.split(sep).join('/'), readFileSync(join(source, file), 'utf8')]),
);
const found = [...[...files].flatMap(([file, text]) => breaches(file, text)), ...breachesBetween(files)];
for (const line of found) console.error(`src/${line}`);
process.exit(found.length === 0 ? 0 : 1);
