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
    // The phone's form takes any object that names itself and brings its bytes.
    formPart: async (address, name, mediaType) => {
        const part = { uri: address, name, type: mediaType, bytes: () => new File(address).bytes() };
        return part as unknown as Blob;
    },
};
