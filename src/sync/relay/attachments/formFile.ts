import { random } from '@/platform/cryptography/random';
import { files } from '@/platform/storage/files';

/**
 * Adds bytes to a multipart form as a file. The phone's forms take files from its disk only, so the bytes rest in the
 * cache until the answer is there: call the returned function then, in every case. It never fails.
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
