import { build } from './build';

/** The links that QR codes carry. A public key in base64url follows; case matters. */

/** The link of a computer that asks to join the account. */
export const TERMINAL_PAIRING_URL_PREFIX = `${build.scheme}://terminal?`;
/** The link of a new phone that asks to be signed in. */
export const ACCOUNT_PAIRING_URL_PREFIX = `${build.scheme}:///account?`;
