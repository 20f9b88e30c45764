import { build } from './build';

/** The links that QR codes carry. A public key in base64url follows; case matters. */

/** Of a computer that asks to join the account. */
export const TERMINAL_PAIRING_URL_PREFIX = `${build.scheme}://terminal?`;
/** Of a new phone that asks to be let in. */
export const ACCOUNT_PAIRING_URL_PREFIX = `${build.scheme}:///account?`;
