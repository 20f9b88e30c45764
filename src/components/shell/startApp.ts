import { account } from '@/auth/account';
import { TokenStorage } from '@/auth/tokenStorage';
import { loadFonts } from '@/components/kit/theme/fonts';
import { Modal } from '@/modal/Modal';
import { sodium } from '@/platform/cryptography/sodium';
import type { Credentials } from '@/sync/relay/credentials';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { showAlertsWith } from '@/sync/userAlert';

/**
 * Loads what the first screen needs, without waiting for the relay. Resolves to the signed-in account, or to null if
 * there is none.
 */
export async function startApp(): Promise<Credentials | null> {
    await loadFonts();
    await sodium.ready;
    showAlertsWith((title, message) => Modal.alert(title, message));
    const credentials = await TokenStorage.getCredentials();
    apiSocket.readCredentialsWith(TokenStorage.getCredentials);
    if (credentials) await account.restore(credentials);
    return credentials;
}
