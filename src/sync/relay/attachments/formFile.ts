import { random } from '@/platform/cryptography/random';
import { files } from '@/platform/storage/files';

/**
 * Adds bytes to a multipart form as a file. On the phone, forms only take files from the disk, so the bytes are written
 * to the cache. Call the returned function after the request, even if that has failed: it deletes the file and never
 * throws.
 */
export async function appendFormFile(
    form: FormData,
    bytes: Uint8Array<ArrayBuffer>,
    fieldName: string,
    fileName: string,
    mediaType: string,
): Promise<() => Promise<void>> {
    if (!files.cacheDirectory) throw new Error('cacheDirectory unavailable on this platform');
    const address = `${files.cacheDirectory}jorvi-upload-${random.uuid()}`;
    const cleanUp = () => files.delete(address).catch(() => {});
    try {
        await files.write(address, bytes);
        form.append(fieldName, await files.formPart(address, fileName, mediaType), fileName);
    } catch (error) {
        await cleanUp();
        throw error;
    }
    return cleanUp;
}
