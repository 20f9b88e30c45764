// Writes the types of the route addresses to .expo/types, as the development server does while it runs.
import { mkdirSync, writeFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
process.env.EXPO_ROUTER_APP_ROOT = join(root, 'src', 'routes');
const types = join(root, '.expo', 'types');
mkdirSync(types, { recursive: true });
writeFileSync(join(root, 'expo-env.d.ts'), '/// <reference types="expo/types" />\n');
// The generator is installed with Expo's command line, and that is installed with expo.
const inExpo = createRequire(createRequire(import.meta.url).resolve('expo/package.json'));
const inCommandLine = createRequire(inExpo.resolve('@expo/cli/package.json'));
inCommandLine('@expo/router-server/build/typed-routes').regenerateDeclarations(types, {});
