/*
 * Reads and changes the settings that the relay keeps for the account as a single encrypted value.
 * A change therefore decrypts the whole, replaces one key and encrypts the whole again.
 */
import { fieldsOf } from '@/utils/values/fields';
import type { Computer } from '../../computer';
import type { Scene } from '../scene';

/** What the relay holds of the settings that the account's devices share. */
export async function readSettings({ account, keys }: Computer): Promise<Record<string, unknown>> {
    const { settings } = account.settings.read();
    // An account without stored settings skips the decryption.
    return fieldsOf(settings && (await keys.account.decryptRaw(settings)));
}

export const setting: Scene = {
    name: 'setting',
    usage: 'experiments true',
    help: 'Another device changes a setting, to true, false, null or a word',
    run: async (computer, [key, given]) => {
        if (!key || given === undefined) throw new Error('A setting and its value are needed');
        // Only these three words are parsed: `true` becomes a boolean, but `12` stays the string
        // `"12"`.
        const value = /^(true|false|null)$/.test(given) ? JSON.parse(given) : given;
        // The old settings go in first; writing the new key alone would lose all the others.
        const changed = { ...(await readSettings(computer)), [key]: value };
        computer.account.settings.write(await computer.keys.account.encryptRaw(changed));
        return `${key} is ${given}`;
    },
};
