/*
 * Offers the app a function for each event and turns sessions, metadata and updates into flat
 * properties with snake-case names. They all go through the one `tracking` object and look its
 * method up at each call, so replacing a method there, as a spy does, reaches every event.
 */
import { runningUpdate } from '@/platform/app/runningUpdate';
import type { Metadata } from '@/wire/metadata';
import type { Session } from './records';

interface AnalyticsClient {
    capture(event: string, properties?: Record<string, unknown>): void;
    screen(name: string): void;
    identify(userId: string, properties: Record<string, unknown>): void;
    reset(): void;
    optIn(): void;
    optOut(): void;
    getFeatureFlag(flag: string): undefined;
}

/**
 * Sends nothing, because the app does not track its users. The events below stay, so that a build with analytics only
 * has to replace this object.
 */
export const tracking: AnalyticsClient = {
    capture: () => {},
    screen: () => {},
    identify: () => {},
    reset: () => {},
    optIn: () => {},
    optOut: () => {},
    getFeatureFlag: () => undefined,
};

export interface OtaUpdateInfo {
    ota_version?: string | null;
    ota_runtime_version?: string | null;
}

/**
 * The anonymous ID doubles as the name, so no other detail of the user is passed on.
 */
export const initializeTracking = (anonymousId: string) => tracking.identify(anonymousId, { name: anonymousId });
export const trackLogout = () => tracking.reset();

export const trackAccountCreated = () => tracking.capture('account_created');
export const trackAccountRestored = () => tracking.capture('account_restored');
export const trackConnectAttempt = () => tracking.capture('connect_attempt');
export const trackFriendsSearch = () => tracking.capture('friends_search');
export const trackFriendsProfileView = () => tracking.capture('friends_profile_view');
export const trackFriendsConnect = () => tracking.capture('friends_connect');
export const trackGitHubConnected = () => tracking.capture('github_connected');
export const trackReviewPromptShown = () => tracking.capture('review_prompt_shown');
export const trackReviewPromptResponse = (likesApp: boolean) =>
    tracking.capture('review_prompt_response', { likes_app: likesApp });
export const trackReviewStoreShown = () => tracking.capture('review_store_shown');
export const trackReviewRetryScheduled = (days: number) =>
    tracking.capture('review_retry_scheduled', { days_until_retry: days });
export const trackVoicePermissionResponse = (allowed: boolean) =>
    tracking.capture('voice_permission_response', { allowed });
export const trackWhatsNewClicked = () => tracking.capture('whats_new_clicked');
export const trackOtaUpdateAvailable = (update: OtaUpdateInfo) =>
    tracking.capture('ota_update_available', otaProperties(update));
export const trackOtaUpdateApplied = (update?: OtaUpdateInfo) =>
    tracking.capture('ota_update_applied', otaProperties(update));

export function trackSessionSwitched(session: Pick<Session, 'id' | 'createdAt' | 'activeAt' | 'updatedAt'>): void {
    tracking.capture('session_switched', {
        session_id: session.id,
        session_created_at: session.createdAt,
        last_active_at: session.activeAt,
        last_updated_at: session.updatedAt,
    });
}

/**
 * The update fields describe the bundle that is running now, unlike those of the update events,
 * which come from the caller. Without metadata the three session fields are null.
 */
export function trackMessageSent(source: string, metadata: Metadata | null): void {
    tracking.capture('message_sent', {
        source,
        session_agent: agentOf(metadata),
        session_started_source: startedSourceOf(metadata),
        jorvi_cli_version: metadata?.version ?? null,
        ota_version: runningUpdate.id,
        ota_runtime_version: runningUpdate.runtimeVersion,
    });
}

/**
 * Fills gaps with null, so both keys are present even when no update is given.
 */
const otaProperties = (update: OtaUpdateInfo | undefined) => ({
    ota_version: update?.ota_version ?? null,
    ota_runtime_version: update?.ota_runtime_version ?? null,
});

/**
 * `||` turns an empty flavor into null as well, which `??` would keep. `gpt` and `openai` are
 * counted as `codex`; other flavors pass unchanged.
 */
function agentOf(metadata: Metadata | null): string | null {
    const flavor = metadata?.flavor || null;
    return flavor === 'gpt' || flavor === 'openai' ? 'codex' : flavor;
}

/**
 * The order decides where the two fields disagree: `startedBy: 'terminal'` with
 * `startedFromDaemon: true` gives `daemon`. Null means that neither field tells.
 */
function startedSourceOf(metadata: Metadata | null): 'daemon' | 'cli' | null {
    if (metadata?.startedBy === 'daemon' || metadata?.startedFromDaemon === true) return 'daemon';
    if (metadata?.startedBy === 'terminal' || metadata?.startedFromDaemon === false) return 'cli';
    return null;
}
