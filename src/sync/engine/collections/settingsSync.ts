import type { Encryption } from '@/encryption/encryption';
import { deepEqual } from '@/utils/values/deepEqual';
import { isFields } from '@/utils/values/fields';
import { changeOverrides, changesOfOverrides, joinOverrideChanges } from '../../agents/overrideChanges';
import { attemptRelayCall, type RelayAccount, sendToRelay } from '../../relay/relayCall';
import { getServerUrl } from '../../relay/serverConfig';
import {
    applySettings,
    type Settings,
    settingsDefaults,
    settingsParse,
    settingsToSyncPayload,
} from '../../storage/settings/settings';
import { tracking } from '../../track';
import type { EngineContext, SignedInAccount } from '../engineContext';

/**
 * All devices of the account share one encrypted settings record. A change applies here at once and stays pending until
 * the relay has accepted it. Writing replaces only the changed keys of the relay's record, because newer clients may
 * have stored settings there that this one cannot read.
 */

const PATH = '/v1/account/settings';
const ATTEMPTS = 3;

/** The settings record as the relay holds it. It contains a secret, so it is never stored on the device. */
interface AccountRecord {
    version: number;
    /** Null if there is no record, or none that can be decrypted. */
    content: Readonly<Record<string, unknown>> | null;
}

interface WriteAnswer {
    success: boolean;
    error?: string;
    /** The version of the relay's record, if the write was based on another one. */
    currentVersion: number;
    currentSettings: string | null;
}

export function changeSettings(engine: EngineContext, changes: Partial<Settings>): void {
    const { applySettingsLocal, settings } = engine.storage.getState();
    const pending = { ...engine.changedSettings, ...changes };
    if (changes.agentDefaultOverrides) {
        pending.agentDefaultOverrides = joinOverrideChanges(
            engine.changedSettings.agentDefaultOverrides ?? {},
            changesOfOverrides(settings.agentDefaultOverrides, changes.agentDefaultOverrides),
        );
    }
    applySettingsLocal(changes);
    setPending(engine, pending);
    if ('analyticsOptOut' in changes) followAnalyticsChoice(engine.storage.getState().settings);
    engine.loops.settings.invalidate();
}

/** For a new sign-in: what the device still holds of earlier settings does not count. */
export function forgetEarlierSettings(engine: EngineContext): void {
    setPending(engine, {});
    engine.storage.getState().forgetSettingsVersion();
}

/** Takes settings from the relay if they are newer than the held ones, and applies the pending changes on top. */
export function applyServerSettings(
    engine: EngineContext,
    settings: Settings,
    version: number,
    isRestored = false,
): void {
    if (!Number.isSafeInteger(version) || version < 0)
        throw new Error('The version of the settings is no whole number');
    engine.storage.getState().applySettings(withPending(engine, settings), version, isRestored);
    followAnalyticsChoice(engine.storage.getState().settings);
}

/** The command of the settings' loop. */
export async function syncSettings(engine: EngineContext): Promise<void> {
    const { account } = engine;
    if (!account) return;
    const record = await fetchRecord(engine, account);
    if (Object.keys(engine.changedSettings).length === 0) return;
    await writePending(engine, account, record);
    await fetchRecord(engine, account);
}

async function fetchRecord(
    engine: EngineContext,
    { credentials, encryption }: SignedInAccount,
): Promise<AccountRecord> {
    const { settingsVersion: heldVersion } = engine.storage.getState();
    const { settings: sealed, settingsVersion } = await attemptRelayCall(getServerUrl(), credentials, {
        path: PATH,
        contentType: true,
        failure: 'Failed to fetch settings',
        read: async (response) => (await response.json()) as { settings: string | null; settingsVersion: number },
    });
    const record = await takeRecord(engine, encryption, sealed, settingsVersion, heldVersion);
    const { inferenceOpenAIKey: _, ...shown } = engine.storage.getState().settings;
    console.log('settings', JSON.stringify({ settings: shown, version: settingsVersion }));
    return record;
}

async function takeRecord(
    engine: EngineContext,
    encryption: Encryption,
    sealed: string | null,
    version: number,
    heldVersion: number | null,
): Promise<AccountRecord> {
    const { settings, content } = await openRecord(engine, encryption, sealed);
    applyServerSettings(engine, settings, version, isLower(version, heldVersion));
    return { version, content };
}

async function writePending(
    engine: EngineContext,
    { credentials, encryption }: SignedInAccount,
    record: AccountRecord,
): Promise<void> {
    let base = record;
    for (let attempt = 1; attempt <= ATTEMPTS; attempt++) {
        const written = engine.changedSettings;
        const { settingsVersion: heldVersion } = engine.storage.getState();
        const answer = await postSettings(credentials, {
            settings: await encryption.encryptRaw(withChanges(engine, base)),
            expectedVersion: base.version,
        });
        if (answer.success) {
            // A setting that was changed again during the request stays pending.
            const left = Object.entries(engine.changedSettings).filter(
                ([key, value]) => !(key in written && deepEqual(value, written[key as keyof Settings])),
            );
            setPending(engine, Object.fromEntries(left));
            // While this device's change was pending, it covered what another device has set since. Without a known
            // version the relay's settings count as newer, so the next fetch brings that value.
            const { settingsVersion, forgetSettingsVersion } = engine.storage.getState();
            if ((settingsVersion ?? 0) > base.version) forgetSettingsVersion();
            return;
        }
        if (answer.error !== 'version-mismatch') throw new Error(`Failed to sync settings: ${answer.error}`);

        const { currentVersion, currentSettings } = answer;
        base = await takeRecord(engine, encryption, currentSettings, currentVersion, heldVersion);
        const pendingKeys = Object.keys(engine.changedSettings);
        console.log('settings version-mismatch, retrying', {
            serverVersion: currentVersion,
            retry: attempt,
            pendingKeys,
        });
    }
    throw new Error(`Settings sync failed after ${ATTEMPTS} retries due to version conflicts`);
}

function withChanges(engine: EngineContext, { content }: AccountRecord): Record<string, unknown> {
    const payload: Record<string, unknown> = settingsToSyncPayload(
        withPending(engine, engine.storage.getState().settings),
    );
    if (!content) return payload;
    const changed = { ...content };
    for (const key of Object.keys(engine.changedSettings)) changed[key] = payload[key];
    const { agentDefaultOverrides } = engine.changedSettings;
    if (agentDefaultOverrides) {
        const overrides = changeOverrides(content.agentDefaultOverrides, agentDefaultOverrides);
        // If no overrides are left, the key disappears from the record: `JSON.stringify` leaves out undefined values.
        changed.agentDefaultOverrides = Object.keys(overrides).length > 0 ? overrides : undefined;
    }
    return changed;
}

/**
 * Whether the relay's version is lower than the one that was held when it was asked, because the relay was restored
 * from a backup. It accepts no write that is based on a higher version than its own.
 */
const isLower = (version: number, heldVersion: number | null) => version < (heldVersion ?? 0);

/** Reads the answer whatever its HTTP status, because a refusal carries the relay's present record. */
async function postSettings(account: RelayAccount, body: unknown): Promise<WriteAnswer> {
    const response = await sendToRelay(getServerUrl() + PATH, {
        method: 'POST',
        account,
        headers: { 'Content-Type': 'application/json' },
        body: JSON.stringify(body),
    });
    return (await response.json()) as WriteAnswer;
}

/**
 * Decrypts a settings record. If that fails, the held settings stay. Defaults in their place would replace them on this
 * device, and with the next change on all others. They stay as well if the relay has no record though it once had: it
 * was restored from a backup older than that, and this device may hold the last copy.
 */
export async function openRecord(
    engine: EngineContext,
    encryption: Encryption,
    sealed: string | null | undefined,
): Promise<Pick<AccountRecord, 'content'> & { settings: Settings }> {
    const content = sealed ? await encryption.decryptRaw(sealed) : null;
    if (!isFields(content)) {
        const { settings, settingsVersion } = engine.storage.getState();
        const isFirst = !sealed && settingsVersion === null;
        return { settings: isFirst ? { ...settingsDefaults } : settings, content: null };
    }
    return { settings: settingsParse(content), content };
}

function withPending({ changedSettings }: EngineContext, settings: Settings): Settings {
    const changed = applySettings(settings, changedSettings);
    const { agentDefaultOverrides } = changedSettings;
    if (!agentDefaultOverrides) return changed;
    return {
        ...changed,
        agentDefaultOverrides: changeOverrides(settings.agentDefaultOverrides, agentDefaultOverrides),
    };
}

function setPending(engine: EngineContext, changes: Partial<Settings>): void {
    engine.changedSettings = changes;
    engine.pendingSettings.save(changes);
}

export function followAnalyticsChoice({ analyticsOptOut }: Pick<Settings, 'analyticsOptOut'>): void {
    if (analyticsOptOut) tracking.optOut();
    else tracking.optIn();
}
