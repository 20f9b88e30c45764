import { build } from '@/constants/build';
import { appIdentity } from '@/platform/app/appIdentity';
import { fieldsOf } from '@/utils/values/fields';
import { sendToRelay } from '../../relay/relayCall';
import { getServerUrl } from '../../relay/serverConfig';
import type { EngineContext } from '../engineContext';

/** Asks whether there is a newer version of the app. The request does not tell which account asks. */
export async function fetchNativeUpdate(engine: EngineContext): Promise<void> {
    const { version, applicationId } = appIdentity;
    if (!version || !applicationId) return;
    const { applyNativeUpdateStatus } = engine.storage.getState();
    try {
        const response = await sendToRelay(`${getServerUrl()}/v1/version`, {
            method: 'POST',
            headers: { 'Content-Type': 'application/json' },
            body: JSON.stringify({ platform: 'android', version, app_id: applicationId }),
        });
        if (!response.ok) {
            console.log(`[fetchNativeUpdate] Request failed: ${response.status}`);
            return;
        }
        const answer = fieldsOf(await response.json());
        console.log('[fetchNativeUpdate] Data:', answer);
        const isOffered = answer.update_required === true && !!answer.update_url;
        applyNativeUpdateStatus(
            isOffered ? { available: true, updateUrl: trustedUpdateUrl(answer.update_url) } : { available: false },
        );
    } catch (error) {
        console.error('[fetchNativeUpdate] Error:', error);
        applyNativeUpdateStatus(null);
    }
}

/**
 * Accepts only addresses of the store and of our own websites. One tap opens the address, and a relay must not be able
 * to lead to a foreign app, or to a link that pairs its own computer.
 */
function trustedUpdateUrl(offered: unknown): string {
    try {
        const { protocol, origin, href } = new URL(offered as string);
        const isOurs = [build.storeWebsiteUrl, build.websiteUrl].some((url) => new URL(url).origin === origin);
        return protocol === 'market:' || (protocol === 'https:' && isOurs) ? href : build.storeUrl;
    } catch {
        return build.storeUrl;
    }
}
