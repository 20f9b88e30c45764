import { defineConfig } from 'vitest/config';
import unit from './vitest.config.mts';

// Whole flows in a real browser, each against a relay and a computer of its own.
export default defineConfig({
    resolve: unit.resolve,
    test: {
        include: ['tests/browser/**/*.flow.ts'],
        globalSetup: ['tests/browser/support/buildApp.ts'],
        testTimeout: 90_000,
        hookTimeout: 60_000,
        expect: { poll: { timeout: 15_000 } },
        maxWorkers: 4,
    },
});
