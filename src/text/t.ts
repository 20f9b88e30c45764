import type { TextArguments, TextKey } from './keys';
import { getCurrentLanguage } from './language';
import { tables } from './tables';

const table: object = tables[getCurrentLanguage()]();

/**
 * The text of a key in the person's language. It never throws: if the text is missing or cannot be put together, it
 * returns the key, and the console says why.
 */
export function t<Key extends TextKey>(key: Key, ...args: TextArguments<Key>): string {
    try {
        let entry: unknown = table;
        for (const name of key.split('.')) {
            if (typeof entry !== 'object' || !Object.hasOwn(entry as object, name)) {
                console.warn(`Translation missing: ${key}`);
                return key;
            }
            entry = (entry as Record<string, unknown>)[name];
        }
        if (typeof entry === 'string') return entry;
        if (typeof entry === 'function') return entry(args[0]);
        console.warn(`Invalid translation value type for key: ${key}`);
        return key;
    } catch (error) {
        console.error(`Translation error for key: ${key}`, error);
        return key;
    }
}
