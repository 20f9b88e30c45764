import { secureStore } from '@/platform/storage/secureStore';

const ENTRY = 'inference_openai_key';

/**
 * The one setting that is a secret. Null means that there is none; undefined that the key store did not answer,
 * so that nobody takes silence for a removal.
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
 * The key store deletes only asynchronously, and a deletion that ends late would take a newer key with it.
 * An emptied entry holds nothing either.
 */
export function writeInferenceKey(value: string | null | undefined): void {
    if (value) secureStore.setItem(ENTRY, value);
    else if (readInferenceKey()) secureStore.setItem(ENTRY, '');
}
