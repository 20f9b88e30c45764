import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type Settings, settingsDefaults } from '../../storage/settings/settings';
import { tracking } from '../../track';
import { PlayedEngine } from '../testing/playedEngine';
import { changeSettings, forgetEarlierSettings, syncSettings } from './settingsSync';

let played: PlayedEngine;
/** The relay's record. */
let stored: { settings: string | null; settingsVersion: number };
let beforeWrite: () => unknown;

async function play(pending?: Partial<Settings>): Promise<void> {
    played = await PlayedEngine.signedIn(pending);
    // The tests call `syncSettings` themselves.
    vi.spyOn(played.engine.loops.settings, 'invalidate').mockImplementation(() => {});
    stored = { settings: null, settingsVersion: 0 };
    beforeWrite = () => {};
    played.answers['GET /v1/account/settings'] = () => stored;
    played.answers['POST /v1/account/settings'] = async ({ body }) => {
        await beforeWrite();
        const { settings: currentSettings, settingsVersion: currentVersion } = stored;
        if (body.expectedVersion !== currentVersion) {
            return Response.json(
                { success: false, error: 'version-mismatch', currentVersion, currentSettings },
                { status: 409 },
            );
        }
        stored = { settings: body.settings, settingsVersion: currentVersion + 1 };
        return { success: true };
    };
}

async function store(changes: Partial<Settings>): Promise<void> {
    const settings = await played.encryption.encryptRaw({ ...settingsDefaults, ...changes });
    stored = { settings, settingsVersion: stored.settingsVersion + 1 };
}

const atRelay = () => played.encryption.decryptRaw(stored.settings!);

beforeEach(() => play());
afterEach(() => played.close());

it('a change holds at once, outlives a restart, and goes away when the relay has it', async () => {
    changeSettings(played.engine, { avatarStyle: 'pixel' });
    expect(played.state.settings.avatarStyle).toBe('pixel');
    expect(played.savedSettings).toEqual({ avatarStyle: 'pixel' });

    await play(played.savedSettings);
    await syncSettings(played.engine);
    expect(await atRelay()).toMatchObject({ avatarStyle: 'pixel' });
    expect(played.savedSettings).toEqual({});
    expect(played.state.settingsVersion).toBe(1);
});

it('two devices that change different things at once both keep theirs', async () => {
    changeSettings(played.engine, { avatarStyle: 'pixel' });
    beforeWrite = () => {
        beforeWrite = () => {};
        return store({ diffStyle: 'split', avatarStyle: 'gradient' });
    };
    await syncSettings(played.engine);
    expect(await atRelay()).toMatchObject({ diffStyle: 'split', avatarStyle: 'pixel' });
    expect(played.state.settings).toMatchObject({ diffStyle: 'split', avatarStyle: 'pixel' });
});

it("of the agents' defaults only those go out that were changed here, or taken back, also after a restart", async () => {
    const plan = { permissionMode: 'plan', modelMode: 'claude-opus-5' };
    await store({ agentDefaultOverrides: { claude: plan, codex: { effortLevel: 'high' } } });
    await syncSettings(played.engine);
    changeSettings(played.engine, {
        agentDefaultOverrides: { claude: { ...plan, permissionMode: 'default' }, gemini: { modelMode: 'pro' } },
    });
    changeSettings(played.engine, { agentDefaultOverrides: { claude: { ...plan, permissionMode: 'default' } } });
    expect(played.state.settings.agentDefaultOverrides).toEqual({ claude: { ...plan, permissionMode: 'default' } });

    const { settingsVersion } = stored;
    await play(JSON.parse(JSON.stringify(played.savedSettings)));
    stored.settingsVersion = settingsVersion;
    await store({
        agentDefaultOverrides: {
            claude: { ...plan, modelMode: 'claude-sonnet-5' },
            codex: { effortLevel: 'high' },
            gemini: { effortLevel: 'low' },
        },
    });
    await syncSettings(played.engine);
    const expected = {
        claude: { permissionMode: 'default', modelMode: 'claude-sonnet-5' },
        gemini: { effortLevel: 'low' },
    };
    expect(await atRelay()).toMatchObject({ agentDefaultOverrides: expected });
    expect(played.state.settings.agentDefaultOverrides).toEqual(expected);

    changeSettings(played.engine, { agentDefaultOverrides: {} });
    await syncSettings(played.engine);
    expect(await atRelay()).not.toHaveProperty('agentDefaultOverrides');
});

it('what this phone cannot read holds up nothing beside it, and stays as it is for those that can', async () => {
    const claude = { permissionMode: 'plan', modelMode: { newer: 1 } };
    const odd = { agentDefaultOverrides: { claude, codex: 7 }, diffStyle: 'woven', future: [1] };
    stored = { settings: await played.encryption.encryptRaw(odd), settingsVersion: 1 };
    await syncSettings(played.engine);
    expect(played.state.settings.agentDefaultOverrides).toEqual({ claude: { permissionMode: 'plan' } });

    // As after a restart, the phone holds only the settings that it can read.
    changeSettings(played.engine, { avatarStyle: 'pixel' });
    await syncSettings(played.engine);
    expect(await atRelay()).toEqual({ ...odd, avatarStyle: 'pixel' });
});

it('gives up for now after three conflicts, with nothing lost', async () => {
    changeSettings(played.engine, { avatarStyle: 'pixel' });
    beforeWrite = () => store({});
    await expect(syncSettings(played.engine)).rejects.toThrow('Settings sync failed after 3 retries');
    expect(played.savedSettings).toEqual({ avatarStyle: 'pixel' });
});

it('what is changed again while it is written stays to be written', async () => {
    changeSettings(played.engine, { avatarStyle: 'pixel', diffStyle: 'split' });
    beforeWrite = () => changeSettings(played.engine, { avatarStyle: 'gradient', diffStyle: 'split' });
    await syncSettings(played.engine);
    expect(played.savedSettings).toEqual({ avatarStyle: 'gradient' });
    expect(played.state.settings.avatarStyle).toBe('gradient');
});

it('changes arrive at a relay that was restored from a backup', async () => {
    played.state.applySettings({ ...settingsDefaults }, 40);
    await store({ diffStyle: 'split' });
    changeSettings(played.engine, { avatarStyle: 'pixel' });
    await syncSettings(played.engine);
    expect(await atRelay()).toMatchObject({ diffStyle: 'split', avatarStyle: 'pixel' });
    expect(played.state.settingsVersion).toBe(2);
});

it('a relay whose backup is older than the first settings takes none away, and gets all back with the next change', async () => {
    await store({ diffStyle: 'split' });
    await syncSettings(played.engine);
    stored = { settings: null, settingsVersion: 0 };
    await syncSettings(played.engine);
    expect(played.state.settings.diffStyle).toBe('split');
    changeSettings(played.engine, { avatarStyle: 'pixel' });
    await syncSettings(played.engine);
    expect(await atRelay()).toMatchObject({ diffStyle: 'split', avatarStyle: 'pixel' });

    // Whoever signs in anew begins with what that account has.
    forgetEarlierSettings(played.engine);
    stored = { settings: null, settingsVersion: 0 };
    await syncSettings(played.engine);
    expect(played.state.settings).toEqual(settingsDefaults);
});

it('an answer that another device has overtaken undoes nothing', async () => {
    await store({ diffStyle: 'split' });
    await syncSettings(played.engine);
    const earlier = stored;
    played.answers['GET /v1/account/settings'] = async () => {
        await store({ diffStyle: 'unified' });
        const { settings: value, settingsVersion: version } = stored;
        await played.push({ t: 'update-account', id: 'ada', settings: { value, version } });
        return earlier;
    };
    await syncSettings(played.engine);
    expect(played.state.settings.diffStyle).toBe('unified');
});

it('a change of another device holds here too if it follows one of this phone whose answer comes late', async () => {
    const write = played.answers['POST /v1/account/settings']!;
    played.answers['POST /v1/account/settings'] = async (request) => {
        const answer = await write(request);
        await store({ avatarStyle: 'gradient' });
        const { settings: value, settingsVersion: version } = stored;
        await played.push({ t: 'update-account', id: 'ada', settings: { value, version } });
        return answer;
    };
    changeSettings(played.engine, { avatarStyle: 'pixel' });
    await syncSettings(played.engine);
    expect(played.state.settings.avatarStyle).toBe('gradient');
});

it.each([1.5, 1e300, -1, '7', null])('takes no version %j, whether read or told in a conflict', async (version) => {
    stored.settingsVersion = version as number;
    await expect(syncSettings(played.engine)).rejects.toThrow('no whole number');
    changeSettings(played.engine, { avatarStyle: 'pixel' });
    await expect(syncSettings(played.engine)).rejects.toThrow('no whole number');
    expect(played.state.settingsVersion).toBeNull();
});

describe('settings that do not open', () => {
    beforeEach(async () => {
        await store({ avatarStyle: 'pixel' });
        await syncSettings(played.engine);
        stored = { settings: 'AAAA', settingsVersion: 2 };
    });
    const expectHeld = () => {
        expect(played.state.settings.avatarStyle).toBe('pixel');
        expect(played.state.settingsVersion).toBe(2);
    };

    it('leave those that the phone holds when they are read', async () => {
        await syncSettings(played.engine);
        expectHeld();
    });

    it('when they are pushed', async () => {
        await played.push({ t: 'update-account', id: 'ada', settings: { value: 'AAAA', version: 2 } });
        expectHeld();
    });

    it('and when they stand in the way of a change', async () => {
        changeSettings(played.engine, { diffStyle: 'split' });
        await syncSettings(played.engine);
        expect(await atRelay()).toMatchObject({ avatarStyle: 'pixel', diffStyle: 'split' });
    });
});

it('analytics end at once when another device opts out', async () => {
    const optOut = vi.spyOn(tracking, 'optOut');
    await store({ analyticsOptOut: true });
    await played.push({ t: 'update-account', id: 'ada', settings: { value: stored.settings, version: 1 } });
    expect(optOut).toHaveBeenCalled();
});

it('the log never shows the key for speech', async () => {
    const lines: unknown[] = [];
    vi.spyOn(console, 'log').mockImplementation((...values) => void lines.push(...values));
    await store({ inferenceOpenAIKey: 'sk-secret' });
    await syncSettings(played.engine);
    expect(played.state.settings.inferenceOpenAIKey).toBe('sk-secret');
    expect(JSON.stringify(lines)).toContain('avatarStyle');
    expect(JSON.stringify(lines)).not.toContain('sk-secret');
});
