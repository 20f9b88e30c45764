/*
 * Seals and opens bytes with expo-crypto's native AES-GCM. The imported key stays in the closure
 * of the two returned functions, and a sealed record is one array that carries its own nonce and
 * tag.
 */
import { AESEncryptionKey, AESSealedData, aesDecryptAsync, aesEncryptAsync } from 'expo-crypto';
import { AES_NONCE_BYTES, AES_TAG_BYTES } from '@/constants/protocol';
import type { ImportAesGcmKey } from './aesGcm.types';

/**
 * The combined bytes do not say where their parts end, so these lengths must match the ones `seal`
 * uses.
 */
const layout = { ivLength: AES_NONCE_BYTES, tagLength: AES_TAG_BYTES } as const;

export const importAesGcmKey: ImportAesGcmKey = async (bytes) => {
    const key = await AESEncryptionKey.import(bytes);
    return {
        seal: async (plain) => {
            const sealed = await aesEncryptAsync(plain, key, {
                nonce: { length: AES_NONCE_BYTES },
                tagLength: AES_TAG_BYTES,
            });
            return sealed.combined();
        },
        open: async (sealed) => {
            const plain = await aesDecryptAsync(AESSealedData.fromCombined(sealed, layout), key);
            // Some Android versions return an array that is longer by the tag's length, with zeros at its end.
            return plain.subarray(0, sealed.length - AES_NONCE_BYTES - AES_TAG_BYTES);
        },
    };
};
