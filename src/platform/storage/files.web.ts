/*
 * Plays a file system in memory: written bytes stay in one map under their address, and size and
 * form parts are both made from what `read` returns. Tests can list the map and switch the cache
 * folder off.
 */
import { addTestHook } from '../testHooks';
import type { Files } from './files.types';

const held = new Map<string, Uint8Array<ArrayBuffer>>();
let hasCache = true;

async function read(address: string): Promise<Uint8Array<ArrayBuffer>> {
    // An empty array is truthy too, so a file of 0 bytes is found.
    const bytes = held.get(address);
    if (bytes) return bytes;
    if (!/^(data|blob|https?):/.test(address)) throw new Error(`File not found: ${address}`);
    const response = await fetch(address);
    return new Uint8Array(await response.arrayBuffer());
}

/** A page has no files of its own: what is written lives as long as the page. */
export const files: Files = {
    get cacheDirectory() {
        return hasCache ? 'file:///cache/' : null;
    },
    read,
    size: (address) =>
        read(address).then(
            (bytes) => bytes.length,
            () => 0,
        ),
    write: async (address, bytes) => {
        held.set(address, bytes);
    },
    delete: async (address) => {
        held.delete(address);
    },
    formPart: async (address, _name, mediaType) => new Blob([await read(address)], { type: mediaType }),
};

addTestHook('listFiles', () => [...held.keys()]);
addTestHook('setHasCacheDirectory', (has: boolean) => {
    hasCache = has;
});
