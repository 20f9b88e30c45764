import { Modal } from '@/modal/Modal';
import { openExternalUrl } from '@/platform/system/externalUrl';
import type { Credentials } from '@/sync/relay/credentials';
import { disconnectGitHub, disconnectService, getGitHubOAuthParams } from '@/sync/relay/resources/apiServices';
import type { Profile } from '@/sync/storage/profile';
import { storage } from '@/sync/storage/storage';
import { sync } from '@/sync/sync';
import { t } from '@/text/t';
import { isWebAddress } from '@/utils/addresses/isWebAddress';
import { whilePatient } from '@/utils/async/time';
import { HttpError } from '@/utils/errors/httpError';
import type { Vendor } from './vendors';

/** The person agrees in the browser. The relay then pushes the changed profile to the app. */
export async function connectGitHub(credentials: Credentials | null): Promise<void> {
    const { url } = await getGitHubOAuthParams(signedIn(credentials));
    if (!isWebAddress(url)) throw new Error('The relay named no web page');
    await openExternalUrl(url);
}

/** The relay then pushes the changed profile to the app. */
export async function confirmAndDisconnectGitHub(credentials: Credentials | null): Promise<void> {
    if (!(await confirm(t('modals.disconnectGithub'), t('modals.disconnectGithubConfirm')))) return;
    await disconnectGitHub(signedIn(credentials)).catch(unlessGone(({ github }) => github === null));
}

/** The relay pushes nothing when a vendor is disconnected, so the profile is read again. */
export async function confirmAndDisconnectVendor(
    credentials: Credentials | null,
    vendor: Vendor,
    service: string,
): Promise<void> {
    const question = t('modals.disconnectServiceConfirm', { service });
    if (!(await confirm(t('modals.disconnectService', { service }), question))) return;
    await disconnectService(signedIn(credentials), vendor).then(
        refreshProfile,
        unlessGone(({ connectedServices }) => !connectedServices.includes(vendor)),
    );
}

const confirm = (title: string, message: string) =>
    Modal.confirm(title, message, { confirmText: t('modals.disconnect'), destructive: true });

const refreshProfile = () => whilePatient(sync.refreshProfile());

/**
 * Handles "not found", which the relay also answers when an earlier request has disconnected the account: one from
 * another device, or one that the system repeated by itself. If the refreshed profile agrees, nothing has failed.
 */
const unlessGone = (isGone: (profile: Profile) => boolean) => async (error: unknown) => {
    if (!(error instanceof HttpError) || error.status !== 404) throw error;
    await refreshProfile();
    if (!isGone(storage.getState().profile)) throw error;
};

function signedIn(credentials: Credentials | null): Credentials {
    if (!credentials) throw new Error('Nobody is signed in');
    return credentials;
}
