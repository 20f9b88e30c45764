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
 * An emptied entry holds nothing either. What is there already is not written again with every other setting: without
 * free space that would fail.
 */
export function writeInferenceKey(value: string | null | undefined): void {
    if ((value || null) !== (readInferenceKey() ?? null)) secureStore.setItem(ENTRY, value || '');
}
