/*
 * Carries a pushed account change into the store, the profile first and the settings after it. The
 * profile is applied before anything is awaited, so settings that fail to open are logged and
 * leave the new profile in place. Settings are opened with the account's encryption and handed on
 * with their version.
 */
import { log } from '@/log';
import type { Profile } from '../../storage/profile';
import { SUPPORTED_SCHEMA_VERSION } from '../../storage/settings/settings';
import { trackGitHubConnected } from '../../track';
import { applyServerSettings, openRecord } from '../collections/settingsSync';
import type { EngineContext } from '../engineContext';
import type { ApiUpdateOf } from './apiTypes';

export async function handleUpdateAccount(
    engine: EngineContext,
    body: ApiUpdateOf<'update-account'>,
    update: { createdAt: number },
): Promise<void> {
    const { profile, applyProfile } = engine.storage.getState();
    const changed: Profile = { ...profile, timestamp: update.createdAt };
    // Undefined means that the push left the field out, so the held value stays.
    if (body.firstName !== undefined) changed.firstName = body.firstName;
    if (body.lastName !== undefined) changed.lastName = body.lastName;
    if (body.avatar !== undefined) changed.avatar = body.avatar;
    if (body.github !== undefined) changed.github = body.github;
    applyProfile(changed);
    // `profile` still holds the state from before the write, so a push that repeats a known login
    // is not tracked again.
    if (!profile.github?.login && changed.github?.login) trackGitHubConnected();

    if (!engine.account || !body.settings?.value) return;
    try {
        const { value, version } = body.settings;
        const { settings } = await openRecord(engine, engine.account.encryption, value);
        const schemaVersion = settings.schemaVersion ?? 1;
        // A newer schema only brings a warning: the settings are applied all the same.
        if (schemaVersion > SUPPORTED_SCHEMA_VERSION) {
            const advice = `we support v${SUPPORTED_SCHEMA_VERSION}. Update app for full functionality.`;
            console.warn(`⚠️ Received settings schema v${schemaVersion}, ${advice}`);
        }
        applyServerSettings(engine, settings, version);
        log.log(`📋 Settings synced from server (schema v${schemaVersion}, version ${version})`);
    } catch (error) {
        console.error('❌ Failed to process settings update:', error);
    }
}
