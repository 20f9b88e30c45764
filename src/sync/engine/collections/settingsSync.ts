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
 * The settings are one sealed record for all devices of the account. A change holds here at once and stays pending
 * until the relay has taken it. What is written is the record that stands there, with nothing but the changed keys
 * replaced: other clients put in what this one cannot read.
 */

const PATH = '/v1/account/settings';
const ATTEMPTS = 3;

/** As it stands at the relay. It is never kept, since it holds a secret. */
interface AccountRecord {
    version: number;
    /** Null where there is none that opens. */
    content: Readonly<Record<string, unknown>> | null;
}

interface WriteAnswer {
    success: boolean;
    error?: string;
    /** Of the relay's record, when that was not the one that the write is based on. */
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

/** The account begins on this device: what is there of its settings does not count. */
export function forgetEarlierSettings(engine: EngineContext): void {
    setPending(engine, {});
    engine.storage.getState().forgetSettingsVersion();
}

/** Takes settings from the relay, if they are newer than the held ones, and lays the pending changes over them. */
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
            // What was changed again meanwhile still has to go.
            const left = Object.entries(engine.changedSettings).filter(
                ([key, value]) => !(key in written && deepEqual(value, written[key as keyof Settings])),
            );
            setPending(engine, Object.fromEntries(left));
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
        // Without any there is no trace of them: JSON knows no undefined.
        changed.agentDefaultOverrides = Object.keys(overrides).length > 0 ? overrides : undefined;
    }
    return changed;
}

/**
 * A relay that was restored from a copy counts from further down than what was held when it was asked, and takes no write
 * that is based on more.
 */
const isLower = (version: number, heldVersion: number | null) => version < (heldVersion ?? 0);

/** A refusal says as much as an acceptance, whatever the status of the answer. */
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
 * Settings that do not open say nothing. Taken for defaults they would replace what this device can read, and with the
 * next change what every device has.
 */
export async function openRecord(
    engine: EngineContext,
    encryption: Encryption,
    sealed: string | null | undefined,
): Promise<Pick<AccountRecord, 'content'> & { settings: Settings }> {
    if (!sealed) return { settings: { ...settingsDefaults }, content: null };
    const content = await encryption.decryptRaw(sealed);
    if (!isFields(content)) return { settings: engine.storage.getState().settings, content: null };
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
