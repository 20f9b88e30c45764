import { appIdentity } from '@/platform/appIdentity';
import { withTimeLimit } from '@/utils/timeLimit';
import { getJorviClientId } from '../../relay/clientIdentity';
import { getServerUrl } from '../../relay/serverConfig';
import type { EngineContext } from '../engineContext';

const TIMEOUT_MS = 60_000;

/** Asks whether there is a newer app. Needs no account, and tells of none. */
export async function fetchNativeUpdate(engine: EngineContext): Promise<void> {
    const { version, applicationId } = appIdentity;
    if (!version || !applicationId) return;
    const { applyNativeUpdateStatus } = engine.storage.getState();
    try {
        await withTimeLimit(TIMEOUT_MS, async (signal) => {
            const response = await fetch(`${getServerUrl()}/v1/version`, {
                method: 'POST',
                headers: { 'Content-Type': 'application/json', 'X-Ombrix-Client': getJorviClientId() },
                body: JSON.stringify({ platform: 'android', version, app_id: applicationId }),
                signal,
            });
            if (!response.ok) {
                console.log(`[fetchNativeUpdate] Request failed: ${response.status}`);
                return;
            }
            const answer = (await response.json()) as { update_required?: boolean; update_url?: string };
            console.log('[fetchNativeUpdate] Data:', answer);
            const isOffered = answer.update_required === true && !!answer.update_url;
            applyNativeUpdateStatus(
                isOffered ? { available: true, updateUrl: answer.update_url! } : { available: false },
            );
        });
    } catch (error) {
        console.error('[fetchNativeUpdate] Error:', error);
        applyNativeUpdateStatus(null);
    }
}
