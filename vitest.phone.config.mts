import { defineConfig } from 'vitest/config';
import unit from './vitest.config.mts';

// The phone's own program, with its native side played.
export default defineConfig({
    resolve: unit.resolve,
    test: {
        include: ['tests/phone/**/*.flow.ts'],
        globalSetup: ['tests/phone/buildProgram.ts'],
        testTimeout: unit.test?.testTimeout,
        hookTimeout: unit.test?.hookTimeout,
        expect: { poll: { timeout: 15_000 } },
    },
});
