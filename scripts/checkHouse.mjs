// Holds every file of src/ against the rules of the house. A part of the lint.
import { readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';
import { breaches } from './house.mjs';
import { root } from './install.mjs';

const source = join(root, 'src');
const found = readdirSync(source, { recursive: true })
    .filter((file) => /\.tsx?$/.test(file))
    .flatMap((file) => breaches(file.split(sep).join('/'), readFileSync(join(source, file), 'utf8')));
for (const line of found) console.error(`src/${line}`);
process.exit(found.length === 0 ? 0 : 1);
