import { File, Paths } from 'expo-file-system';
import type { Files } from './files.types';

export const files: Files = {
    cacheDirectory: Paths.cache.uri.replace(/\/*$/, '/'),
    read: (address) => new File(address).bytes(),
    size: async (address) => {
        const file = new File(address);
        return file.exists ? file.size : 0;
    },
    write: async (address, bytes) => new File(address).write(bytes),
    delete: async (address) => {
        const file = new File(address);
        if (file.exists) file.delete();
    },
    // On the phone a form accepts any object that has a name and returns its bytes.
    formPart: async (address, name, mediaType) => {
        const part = { uri: address, name, type: mediaType, bytes: () => new File(address).bytes() };
        return part as unknown as Blob;
    },
};
