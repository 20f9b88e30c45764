import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import unit from './vitest.config.mts';

// Whole flows in a real browser, each against a relay and a computer of its own.
export default defineConfig({
    resolve: unit.resolve,
    test: {
        include: ['tests/browser/**/*.flow.ts'],
        globalSetup: ['tests/browser/support/buildApp.ts'],
        testTimeout: 180_000,
        hookTimeout: unit.test?.hookTimeout,
        expect: { poll: { timeout: 15_000 } },
        // Each worker keeps a browser busy, which needs a core of its own.
        maxWorkers: Math.min(5, availableParallelism()),
    },
});
