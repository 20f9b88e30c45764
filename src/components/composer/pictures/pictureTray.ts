import { decodeBase64 } from '@/encryption/base64';
import { Modal } from '@/modal/Modal';
import { clipboard } from '@/platform/input/clipboard';
import { choosePictures } from '@/platform/media/pictureLibrary';
import type { LibraryPicture } from '@/platform/media/pictureLibrary.types';
import { files } from '@/platform/storage/files';
import type { ImagePickerItem } from '@/sync/outgoing';
import { t } from '@/text/t';
import { Listeners } from '@/utils/listeners';
import { normalizePickedAssetForUpload, readImageDataUri } from './preparePicture';

export const MAX_IMAGES_PER_MESSAGE = 20;
const MAX_MEGABYTES = 10;
export const MAX_FILE_SIZE = MAX_MEGABYTES * 1024 * 1024;
/** The limit holds for the sealed file, which is longer by its nonce and its tag. */
const SEAL_BYTES = 40;

/** The pictures that go with the next message. Whatever goes wrong, the person is told and the others stay. */
export class PictureTray {
    private images: readonly ImagePickerItem[] = [];
    private preparing = 0;
    private readonly listeners = new Listeners();

    readonly getImages = (): readonly ImagePickerItem[] => this.images;

    /** How many are on their way here. The message should wait for them. */
    readonly getPreparing = (): number => this.preparing;

    readonly subscribe = this.listeners.subscribe;

    readonly attachImages = (): void =>
        Modal.alert(t('imageUpload.attachTitle'), undefined, [
            { text: t('imageUpload.pasteFromClipboard'), onPress: () => void this.pasteImages() },
            { text: t('imageUpload.chooseFromLibrary'), onPress: () => void this.pickImages() },
            { text: t('common.cancel'), style: 'cancel' },
        ]);

    readonly pickImages = async (): Promise<void> => {
        const room = this.roomOrTell();
        if (room === 0) return;
        // The system copies what was chosen before it tells how much that is.
        this.expect(1);
        const chosen = (await choosePictures(room).catch(tellFailed))?.slice(0, room) ?? [];
        this.expect(chosen.length - 1);
        // One after the other: several open photos would take all the memory.
        for (const picture of chosen) this.receive(await previewForAsset(picture));
    };

    /** Whether a picture was made ready. */
    readonly pasteImages = async (): Promise<boolean> => {
        if (this.roomOrTell() === 0) return false;
        const pasted = readImageDataUri((await clipboard.readImage()) ?? '');
        if (!pasted) {
            Modal.alert(t('imageUpload.nothingToPasteTitle'), t('imageUpload.nothingToPasteMessage'));
            return false;
        }
        this.expect(1);
        const uri = await writePasted(pasted.base64).catch(tellFailed);
        const image = uri ? await previewForAsset({ uri, fileName: `pasted_${Date.now()}.png` }) : null;
        this.receive(image);
        return image !== null;
    };

    /** As many as there is room for. */
    readonly addImages = (images: readonly ImagePickerItem[]): void =>
        this.change([...this.images, ...images].slice(0, MAX_IMAGES_PER_MESSAGE));

    readonly removeImage = (id: string): void => this.change(this.images.filter((image) => image.id !== id));

    /** Tells when one of these is taken away, until the returned function is called. */
    readonly follow = (images: readonly ImagePickerItem[], onTakenAway: () => void): (() => void) =>
        this.subscribe(() => {
            if (images.some((image) => !this.images.includes(image))) onTakenAway();
        });

    readonly clearImages = (): void => this.change([]);

    private expect(more: number): void {
        this.change(this.images, this.preparing + more);
    }

    /** One that was expected has come, or has failed. */
    private receive(image: ImagePickerItem | null): void {
        this.preparing--;
        if (image) this.addImages([image]);
        else this.listeners.tell();
    }

    private roomOrTell(): number {
        const max = MAX_IMAGES_PER_MESSAGE;
        if (this.images.length >= max) Modal.alert(t('imageUpload.limitTitle'), t('imageUpload.limitMessage', { max }));
        return max - this.images.length;
    }

    private change(images: readonly ImagePickerItem[], preparing = this.preparing): void {
        this.images = images;
        this.preparing = preparing;
        this.listeners.tell();
    }
}

function tellFailed(): null {
    Modal.alert(t('imageUpload.uploadFailedTitle'), t('imageUpload.uploadFailedMessage', { count: 1 }));
    return null;
}

async function writePasted(base64: string): Promise<string> {
    if (!files.cacheDirectory) throw new Error('No cache directory to paste into');
    const uri = `${files.cacheDirectory}paste_${Date.now()}.png`;
    await files.write(uri, new Uint8Array(decodeBase64(base64.replace(/\s+/g, ''))));
    if (!((await files.size(uri)) > 0)) throw new Error('Could not determine pasted image size');
    return uri;
}

export async function previewForAsset(picture: LibraryPicture): Promise<ImagePickerItem | null> {
    const jpeg = await normalizePickedAssetForUpload(picture).catch(tellFailed);
    discardCopy(picture);
    if (!jpeg) return null;
    if (jpeg.size > MAX_FILE_SIZE - SEAL_BYTES) {
        const facts = { name: picture.fileName || 'image', maxMb: MAX_MEGABYTES };
        Modal.alert(t('imageUpload.fileTooLargeTitle'), t('imageUpload.fileTooLargeMessage', facts));
        return null;
    }
    return { id: `${Date.now()}_${Math.random().toString(36).slice(2)}`, ...jpeg };
}

/** What was chosen or pasted came as a copy of full size, which may tell where a photo was taken. */
function discardCopy({ uri }: LibraryPicture): void {
    if (files.cacheDirectory && uri.startsWith(files.cacheDirectory)) files.delete(uri).catch(() => {});
}
