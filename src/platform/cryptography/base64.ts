import { base64_variants, from_base64, to_base64 } from 'react-native-libsodium';
import type { Base64 } from './base64.types';

/** Native code: the phone's engine would need seconds for a large file. */
export const base64: Base64 = {
    encode: (bytes) => to_base64(bytes, base64_variants.ORIGINAL_NO_PADDING),
    decode: (text) => from_base64(text, base64_variants.ORIGINAL_NO_PADDING),
};
