import type { HttpAnswer } from './httpAnswer';
import { type RelayAccount, type Sending, sendRequest } from './sendRequest';
import { isRelayOrigin } from './serverConfig';

/** The size of the largest file that the relay accepts. */
export const MAX_FILE_BYTES = 10_485_760;

/**
 * Downloads an encrypted attachment or picture from the address that the relay gave. Fails as soon as it turns out to
 * be too large.
 */
export function downloadFile(account: RelayAccount, url: string, sending: Sending = {}): Promise<HttpAnswer> {
    return sendRequest(url, { ...sending, account: accountAt(url, account), maxBytes: MAX_FILE_BYTES });
}

/** The file may be at a storage service, which must not see the account's token. */
export function accountAt(url: string, account: RelayAccount): RelayAccount | null {
    return isRelayOrigin(url) ? account : null;
}
