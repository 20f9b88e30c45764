import { getRandomValues, randomUUID } from 'expo-crypto';
import type { Random } from './random.types';

export const random: Random = {
    // Not the package's getRandomBytes: in development builds it may fall back to Math.random.
    bytes: (length) => getRandomValues(new Uint8Array(length)),
    uuid: () => randomUUID(),
};
