import { fileURLToPath } from 'node:url';
import { defineConfig } from 'vitest/config';

// Tests run in Node, where the browser twins of the platform files work.
export default defineConfig({
    resolve: {
        alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) },
        extensions: ['.web.ts', '.web.tsx', '.mjs', '.js', '.ts', '.tsx', '.json'],
    },
    test: {
        // Only a failed test shows what was logged. Slow machines get their time: what must be quick is measured by npm run bench.
        silent: 'passed-only',
        testTimeout: 30_000,
        hookTimeout: 60_000,
        include: ['src/**/*.test.ts', 'src/**/*.test.tsx', 'dev/**/*.test.ts', 'scripts/*.test.mjs'],
    },
});
