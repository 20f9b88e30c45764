/*
 * Pins down how built-in defaults, the command line's version and the user's overrides combine,
 * and how overrides are stored. The cases call the functions directly with plain records, so they
 * need no setup and share no state.
 */
import { describe, expect, it } from 'vitest';
import {
    getAgentDefaultOverrideValue,
    getCodeAgentDefaults,
    hasAgentDefaultOverride,
    resolveAgentDefaultConfig,
    setAgentDefaultOverride,
} from './agentDefaults';

describe('agent defaults', () => {
    // "beta.10" must count as later than "beta.2", which a comparison as text would get wrong. A
    // missing version keeps "auto", while "v1.3.0" loses it despite its higher numbers.
    it.each([
        ['1.2.1-beta.2', 'auto'],
        ['1.2.1-beta.10', 'auto'],
        ['1.2.1', 'auto'],
        [undefined, 'auto'],
        ['1.2.1-alpha', 'default'],
        ['1.2.0', 'default'],
        ['v1.3.0', 'default'],
    ])('for command line %s start in "%s"', (version, mode) => {
        expect(getCodeAgentDefaults('claude', version).permissionMode).toBe(mode);
        expect(resolveAgentDefaultConfig({ codex: { modelMode: 'other' } }, 'codex', version)).toEqual({
            permissionMode: mode,
            modelMode: 'other',
            effortLevel: 'medium',
        });
    });

    it("never lowers the user's own choice", () => {
        const overrides = setAgentDefaultOverride({}, 'codex', 'permissionMode', 'auto');
        expect(resolveAgentDefaultConfig(overrides, 'codex', '1.0.0').permissionMode).toBe('auto');
    });

    it('reads and writes unknown agents as claude', () => {
        const overrides = setAgentDefaultOverride(undefined, 'kez', 'permissionMode', 'dontAsk');
        expect(overrides).toEqual({ claude: { permissionMode: 'dontAsk' } });
        // The retired "dontAsk" is stored as given and turns into "acceptEdits" on reading.
        // "Claude" reaches the entry as an unknown name, since keys are matched by exact case.
        for (const agent of ['claude', 'Claude', 'kez', undefined]) {
            expect(getAgentDefaultOverrideValue(overrides, agent, 'permissionMode')).toBe('acceptEdits');
        }
        expect(hasAgentDefaultOverride(overrides, 'gemini', 'permissionMode')).toBe(false);
    });

    it('drops an entry with its last field and leaves the given record alone', () => {
        // Two fields, so that the first removal keeps the entry and the second drops it.
        const before = { claude: { modelMode: 'm', permissionMode: 'plan' }, codex: { modelMode: 'n' } };
        const once = setAgentDefaultOverride(before, 'claude', 'modelMode', null);
        expect(once).toEqual({ claude: { permissionMode: 'plan' }, codex: { modelMode: 'n' } });
        expect(setAgentDefaultOverride(once, 'claude', 'permissionMode', null)).toEqual({ codex: { modelMode: 'n' } });
        expect(before.claude).toEqual({ modelMode: 'm', permissionMode: 'plan' });
    });
});
