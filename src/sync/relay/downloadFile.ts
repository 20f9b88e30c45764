import type { HttpAnswer } from './httpAnswer';
import { type RelayAccount, type Sending, sendRequest } from './sendRequest';
import { isRelayOrigin } from './serverConfig';

/** The relay takes no larger one. */
export const MAX_FILE_BYTES = 10_485_760;

/** Fetches a sealed attachment or picture from where the relay said. Fails as soon as it turns out to be too large. */
export function downloadFile(account: RelayAccount, url: string, sending: Sending = {}): Promise<HttpAnswer> {
    return sendRequest(url, { ...sending, account: accountAt(url, account), maxBytes: MAX_FILE_BYTES });
}

/** A file may lie with a storage service, which must not see the account's token. */
export function accountAt(url: string, account: RelayAccount): RelayAccount | null {
    return isRelayOrigin(url) ? account : null;
}
