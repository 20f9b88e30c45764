import { account } from '@/auth/account';
import { TokenStorage } from '@/auth/tokenStorage';
import { loadFonts } from '@/components/kit/theme/fonts';
import { Modal } from '@/modal/Modal';
import { sodium } from '@/platform/cryptography/sodium';
import type { Credentials } from '@/sync/relay/credentials';
import { apiSocket } from '@/sync/relay/socket/apiSocket';
import { showAlertsWith } from '@/sync/userAlert';

/** What the first screen needs. Resolves to the signed-in account without waiting for the relay, null without one. */
export async function startApp(): Promise<Credentials | null> {
    await loadFonts();
    await sodium.ready;
    showAlertsWith((title, message) => Modal.alert(title, message));
    const credentials = await TokenStorage.getCredentials();
    apiSocket.readCredentialsWith(TokenStorage.getCredentials);
    if (credentials) await account.restore(credentials);
    return credentials;
}
