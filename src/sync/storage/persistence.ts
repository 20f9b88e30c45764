import { z } from 'zod';
import { HARNESSES } from '@/constants/harnesses';
import { accountStore } from '@/platform/storage/keyValueStore';
import { isFields } from '@/utils/values/fields';
import { nullableText, nullishText, number, text } from '@/wire/fields';
import type { AnswerDrafts } from '../agents/agentQuestions';
import { readInferenceKey, writeInferenceKey } from './inferenceKey';
import { createProfileDefaults, type Profile, profileParse } from './profile';
import { type LocalSettings, localSettingsDefaults, localSettingsParse } from './settings/localSettings';
import { type Settings, SettingsSchema, settingsParse, settingsToSyncPayload } from './settings/settings';

/**
 * Everything that the signed-in account stores on this device, by key. Each load returns a new record, and the default
 * for a value that cannot be read. Nothing is cached here.
 */
const KEYS = {
    settings: 'settings',
    pendingSettings: 'pending-settings',
    unsentMessages: 'unsent-messages',
    localSettings: 'local-settings',
    profile: 'profile',
    sessionDrafts: 'session-drafts',
    heldSpeech: 'held-speech',
    answerDrafts: 'answer-drafts',
    lastMessageSentAt: 'session-last-message-sent-at',
    sessionSeenAt: 'session-seen-at',
    kezComposerDraft: 'session-kez-composer-draft:',
    newSessionDraft: 'new-session-draft-v1',
    unsavedDocument: 'unsaved-document:',
    pushToken: 'registered-push-token-v1',
    huaweiPushToken: 'registered-huawei-push-token-v1',
    tempText: 'temp_text_',
} as const;

/** Marks in the stored changes that the inference key was changed, too. Its value is in the secure store. */
const INFERENCE_KEY_MARK = 'inferenceOpenAIKeyIsPending';

/** Reads a JSON value; `what` names it in the log when it cannot be read. */
function load<Value>(key: string, what: string, parse: (value: unknown) => Value, fallback: () => Value): Value {
    const text = accountStore.getString(key);
    if (!text) return fallback();
    try {
        return parse(JSON.parse(text));
    } catch (error) {
        // The message of a syntax error may quote stored content, so only its name is logged.
        console.error(`Failed to parse ${what}`, error instanceof SyntaxError ? error.name : error);
        return fallback();
    }
}

function save(key: string, value: unknown): void {
    accountStore.set(key, JSON.stringify(value));
}

interface StoredSettings {
    settings: Settings;
    /** The relay's version of the settings. Records without one load as undefined: compare with `== null`. */
    version: number | null | undefined;
}

export function loadSettings(): StoredSettings {
    return load<StoredSettings>(
        KEYS.settings,
        'settings',
        (value) => {
            const record = value as { settings?: { inferenceOpenAIKey?: unknown }; version?: number };
            const settings = settingsParse(record.settings);
            if (record.settings?.inferenceOpenAIKey != null) {
                moveOutOfClearText(() => saveSettings(settings, record.version));
                return { settings, version: record.version };
            }
            const inferenceOpenAIKey = readInferenceKey();
            // Without its secret the record is incomplete. Without a version, the relay's copy replaces it.
            const version = inferenceOpenAIKey === undefined ? null : record.version;
            return { settings: { ...settings, inferenceOpenAIKey: inferenceOpenAIKey ?? null }, version };
        },
        () => ({ settings: settingsParse(null), version: null }),
    );
}

export function saveSettings(settings: Settings, version: number | null | undefined): void {
    const { inferenceOpenAIKey, ...payload } = settingsToSyncPayload(settings);
    writeInferenceKey(inferenceOpenAIKey);
    save(KEYS.settings, { settings: payload, version });
}

/**
 * Earlier versions of the app stored the secret in clear text. If the key store fails, such a record stays until the
 * next start.
 */
function moveOutOfClearText(writeAgain: () => void): void {
    try {
        writeAgain();
    } catch (error) {
        console.error('Failed to secure the stored inference key', error instanceof Error ? error.name : '');
    }
}

/** The changes that the relay has not accepted yet. A single unreadable field drops them all. */
export function loadPendingSettings(): Partial<Settings> {
    return load<Partial<Settings>>(
        KEYS.pendingSettings,
        'pending settings',
        (value) => {
            if (!isFields(value)) return {};
            const fields = Object.entries(SettingsSchema.shape).filter(([key]) => value[key] !== undefined);
            const delta: Partial<Settings> = Object.fromEntries(
                fields.map(([key, schema]) => [key, schema.parse(value[key])]),
            );
            if ('inferenceOpenAIKey' in delta) moveOutOfClearText(() => savePendingSettings(delta));
            if (value[INFERENCE_KEY_MARK] === true) {
                const inferenceOpenAIKey = readInferenceKey();
                if (inferenceOpenAIKey !== undefined) delta.inferenceOpenAIKey = inferenceOpenAIKey;
            }
            return delta;
        },
        () => ({}),
    );
}

export function savePendingSettings(delta: Partial<Settings>): void {
    const { inferenceOpenAIKey, ...plain } = delta;
    const keyIsPending = inferenceOpenAIKey !== undefined;
    if (keyIsPending) writeInferenceKey(inferenceOpenAIKey);
    save(KEYS.pendingSettings, keyIsPending ? { ...plain, [INFERENCE_KEY_MARK]: true } : plain);
}

const UnsentMessageSchema = z.object({
    sessionId: text,
    localId: text,
    /** Sealed with the session's key. */
    content: text,
    createdAt: number,
    /** The encrypted records of the message's pictures. */
    pictures: z.array(z.object({ localId: text, content: text })).optional(),
    /**
     * The number of the session's last record before the message. If the relay has the message, it is among the later
     * ones.
     */
    afterSeq: number.optional(),
    /** Why the message was given up. Absent while it is still being sent. */
    reason: text.optional(),
    /** The place in the transcript at which the user was shown that it was not sent. */
    toldAt: number.optional(),
    /** The text is back in the composer. The relay may have the message all the same. */
    isTakenBack: z.boolean().optional(),
});

/** A message that the relay has not confirmed. */
export type UnsentMessage = z.infer<typeof UnsentMessageSchema>;

export function loadUnsentMessages(): UnsentMessage[] {
    return load<UnsentMessage[]>(
        KEYS.unsentMessages,
        'unsent messages',
        (value) => z.array(UnsentMessageSchema).parse(value),
        () => [],
    );
}

export function saveUnsentMessages(messages: readonly UnsentMessage[]): void {
    save(KEYS.unsentMessages, messages);
}

export function loadLocalSettings(): LocalSettings {
    return load(KEYS.localSettings, 'local settings', localSettingsParse, () => localSettingsParse({}));
}

export function saveLocalSettings(settings: LocalSettings): void {
    save(KEYS.localSettings, settings);
}

/** The app's entry file needs the theme before the store exists. */
export function loadThemePreference(): LocalSettings['themePreference'] {
    return load(
        KEYS.localSettings,
        'local settings for theme preference',
        (value) => localSettingsParse(value).themePreference,
        () => localSettingsDefaults.themePreference,
    );
}

export function loadProfile(): Profile {
    return load(KEYS.profile, 'profile', profileParse, createProfileDefaults);
}

export function saveProfile(profile: Profile): void {
    save(KEYS.profile, profile);
}

function loadMap<Value>(key: string, what: string): Record<string, Value> {
    return load(
        key,
        what,
        (value) => (isFields(value) ? (value as Record<string, Value>) : {}),
        () => ({}),
    );
}

/** Session id to the text that waits in its composer. */
export function loadSessionDrafts(): Record<string, string> {
    return loadMap(KEYS.sessionDrafts, 'session drafts');
}

export function saveSessionDrafts(drafts: Record<string, string>): void {
    save(KEYS.sessionDrafts, drafts);
}

const HeldSpeechSchema = z.object({ sessionId: text, text: nullableText });

/** Something that was said to a session. The text is null until the computer has transcribed it. */
export type HeldSpeech = z.infer<typeof HeldSpeechSchema>;

export function loadHeldSpeech(): HeldSpeech[] {
    return load<HeldSpeech[]>(
        KEYS.heldSpeech,
        'held speech',
        (value) => z.array(HeldSpeechSchema).parse(value),
        () => [],
    );
}

export function saveHeldSpeech(speech: readonly HeldSpeech[]): void {
    save(KEYS.heldSpeech, speech);
}

const AnswerDraftsSchema = z.record(text, z.record(text, z.object({ options: z.array(text), custom: text })));

/** What the user has chosen and typed so far in each form of an agent, for each question. */
export function loadAnswerDrafts(): Record<string, AnswerDrafts> {
    return load<Record<string, AnswerDrafts>>(
        KEYS.answerDrafts,
        'answer drafts',
        (value) => AnswerDraftsSchema.parse(value),
        () => ({}),
    );
}

export function saveAnswerDrafts(drafts: Record<string, AnswerDrafts>): void {
    save(KEYS.answerDrafts, drafts);
}

/** Session id to the time at which this device last sent a message in it. */
export function loadSessionLastMessageSentAt(): Record<string, number> {
    return loadMap(KEYS.lastMessageSentAt, 'session last message sent timestamps');
}

export function saveSessionLastMessageSentAt(times: Record<string, number>): void {
    save(KEYS.lastMessageSentAt, times);
}

/** Session id to the time of the newest result that was shown here, 0 if there was none. */
export function loadSessionSeenAt(): Record<string, number> {
    return loadMap(KEYS.sessionSeenAt, 'session results seen');
}

export function saveSessionSeenAt(times: Record<string, number>): void {
    save(KEYS.sessionSeenAt, times);
}

const StoredKezComposerDraftSchema = z.object({
    text: nullableText,
    draftUpdatedAt: z.int().nonnegative(),
    permissionMode: nullableText,
    modelMode: nullableText,
    effortLevel: nullableText,
    serviceTier: nullableText,
    /** The session's record lacks this composer. Absent in copies of earlier versions. */
    isUnwritten: z.boolean().optional(),
    /** The text that the session's record had, and the latest drafts written here: see `ownDrafts` of a session. */
    recordText: nullishText,
    ownDrafts: z.array(number).optional(),
});

/** This device's copy of what a Kez session's composer holds. */
export type StoredKezComposerDraft = z.infer<typeof StoredKezComposerDraftSchema>;

export function loadKezComposerDraft(sessionId: string): StoredKezComposerDraft | null {
    return load<StoredKezComposerDraft | null>(
        KEYS.kezComposerDraft + sessionId,
        'Ombrix Agent composer draft',
        (value) => StoredKezComposerDraftSchema.parse(value),
        () => null,
    );
}

/** The sessions for which this device holds a copy. */
export function listKezComposerDrafts(): string[] {
    const prefix = KEYS.kezComposerDraft;
    return accountStore.getAllKeys().flatMap((key) => (key.startsWith(prefix) ? key.slice(prefix.length) : []));
}

export function saveKezComposerDraft(sessionId: string, draft: StoredKezComposerDraft | null): void {
    if (draft) save(KEYS.kezComposerDraft + sessionId, draft);
    else accountStore.delete(KEYS.kezComposerDraft + sessionId);
}

const textOrNull = nullableText.catch(null);

const NewSessionDraftSchema = z.object({
    input: text.catch(''),
    selectedMachineId: textOrNull,
    selectedPath: textOrNull,
    selectedProjectId: textOrNull,
    agentType: z.enum(HARNESSES).catch('claude'),
    permissionMode: textOrNull,
    modelMode: textOrNull,
    effortLevel: textOrNull,
    sessionType: z.enum(['simple', 'worktree']).catch('simple'),
    worktreeKey: textOrNull,
    updatedAt: number.catch(() => Date.now()),
});

/**
 * What the form for a new session keeps between two starts of the app. An agent that this version does not know is
 * replaced by the default when it is read.
 */
export type StoredNewSessionDraft = Omit<z.infer<typeof NewSessionDraftSchema>, 'agentType'> & { agentType: string };

export function loadNewSessionDraft(): StoredNewSessionDraft | null {
    return load<StoredNewSessionDraft | null>(
        KEYS.newSessionDraft,
        'new session draft',
        (value) => (isFields(value) ? NewSessionDraftSchema.parse(value) : null),
        () => null,
    );
}

export function saveNewSessionDraft(draft: StoredNewSessionDraft): void {
    save(KEYS.newSessionDraft, draft);
}

export function clearNewSessionDraft(): void {
    accountStore.delete(KEYS.newSessionDraft);
}

const UnsavedDocumentSchema = z.object({
    title: text,
    body: text,
    /** The document as the user saw it. Null for a new one. */
    seen: z
        .object({
            title: nullableText,
            body: nullableText.optional(),
            headerVersion: number,
            bodyVersion: number.optional(),
        })
        .nullable(),
});

/** What somebody has written in a document's form and not saved. */
export type UnsavedDocument = z.infer<typeof UnsavedDocumentSchema>;

export function loadUnsavedDocument(form: string): UnsavedDocument | null {
    return load<UnsavedDocument | null>(
        KEYS.unsavedDocument + form,
        'unsaved document',
        (value) => UnsavedDocumentSchema.parse(value),
        () => null,
    );
}

export function saveUnsavedDocument(form: string, unsaved: UnsavedDocument | null): void {
    if (unsaved) save(KEYS.unsavedDocument + form, unsaved);
    else accountStore.delete(KEYS.unsavedDocument + form);
}

export function loadRegisteredPushToken(): string | null {
    return accountStore.getString(KEYS.pushToken) ?? null;
}

export function saveRegisteredPushToken(token: string): void {
    accountStore.set(KEYS.pushToken, token);
}

export function clearRegisteredPushToken(): void {
    accountStore.delete(KEYS.pushToken);
}

export function loadRegisteredHuaweiPushToken(): string | null {
    return accountStore.getString(KEYS.huaweiPushToken) ?? null;
}

export function saveRegisteredHuaweiPushToken(token: string): void {
    accountStore.set(KEYS.huaweiPushToken, token);
}

export function clearRegisteredHuaweiPushToken(): void {
    accountStore.delete(KEYS.huaweiPushToken);
}

/** Hands a text that is too long for a route's parameters to another screen, which can read it only once. */
export function storeTempText(text: string): string {
    const id = `temp_${Date.now()}_${Math.random().toString(36).slice(2, 11)}`;
    accountStore.set(KEYS.tempText + id, text);
    return id;
}

export function retrieveTempText(id: string): string | null {
    const text = accountStore.getString(KEYS.tempText + id);
    if (!text) return null;
    accountStore.delete(KEYS.tempText + id);
    return text;
}

/** Deletes everything that the account has stored here, also by other files. */
export function clearPersistence(): void {
    accountStore.clearAll();
    writeInferenceKey(null);
}
