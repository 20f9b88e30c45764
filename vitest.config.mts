import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

// Tests run in Node, where the browser twins of the platform files work.
export default defineConfig({
    resolve: {
        alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) },
        extensions: ['.web.ts', '.web.tsx', '.mjs', '.js', '.ts', '.tsx', '.json'],
    },
    test: {
        // Only a failed test shows what was logged.
        silent: 'passed-only',
        // Many tests wait for git, npm or a build, which take their time on a slow machine. What must be quick is measured by npm run bench.
        testTimeout: 300_000,
        hookTimeout: 300_000,
        include: ['src/**/*.test.ts', 'src/**/*.test.tsx', 'dev/**/*.test.ts', 'scripts/*.test.mjs'],
    },
});
