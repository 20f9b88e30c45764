import { secureStore } from '@/platform/storage/secureStore';

const ENTRY = 'inference_openai_key';

/**
 * Reads the one setting that is a secret. Null means that there is none. Undefined means that the key store did not
 * answer, which must not be taken for a removal.
 */
export function readInferenceKey(): string | null | undefined {
    try {
        return secureStore.getItem(ENTRY) || null;
    } catch (error) {
        console.error('Failed to read the stored inference key', error instanceof Error ? error.name : '');
        return undefined;
    }
}

/**
 * Writes an empty text instead of deleting the entry: the key store deletes asynchronously, and a late deletion would
 * remove a newer key. An unchanged key is not written again with every other setting, because that would fail on a
 * phone without free space.
 */
export function writeInferenceKey(value: string | null | undefined): void {
    if ((value || null) !== (readInferenceKey() ?? null)) secureStore.setItem(ENTRY, value || '');
}
