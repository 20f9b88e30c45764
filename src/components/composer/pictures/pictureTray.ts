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
/** The limit counts the encrypted file, which is longer than the picture by a nonce and a tag. */
const SEAL_BYTES = 40;

/** The pictures that go with the next message. If one of them fails, the person is told and the others stay. */
export class PictureTray {
    private images: readonly ImagePickerItem[] = [];
    private preparing = 0;
    private readonly listeners = new Listeners();

    readonly getImages = (): readonly ImagePickerItem[] => this.images;

    /** How many pictures are still on their way. The message should wait for them. */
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
        // The system copies the chosen pictures before it says how many there are. Until then they count as one.
        this.expect(1);
        const copied = (await choosePictures(room).catch(() => tellFailed())) ?? [];
        const chosen = copied.slice(0, room);
        for (const picture of copied.slice(room)) discardCopy(picture);
        // A browser's picker knows no limit.
        if (copied.length > room) tellLimit();
        this.expect(chosen.length - 1);
        // One after the other, since several decoded photos would take up all the memory.
        let failed = 0;
        for (const picture of chosen) {
            const image = await previewForAsset(picture).catch(() => {
                failed++;
                return null;
            });
            this.receive(image);
        }
        if (failed > 0) tellFailed(failed);
    };

    /** Returns whether a picture was added. */
    readonly pasteImages = async (): Promise<boolean> => {
        if (this.roomOrTell() === 0) return false;
        const pasted = readImageDataUri((await clipboard.readImage()) ?? '');
        if (!pasted) {
            Modal.alert(t('imageUpload.nothingToPasteTitle'), t('imageUpload.nothingToPasteMessage'));
            return false;
        }
        this.expect(1);
        const image = await writePasted(pasted.base64)
            .then((uri) => previewForAsset({ uri, fileName: `pasted_${Date.now()}.png` }))
            .catch(() => tellFailed());
        this.receive(image);
        return image !== null;
    };

    /** Adds as many pictures as there is room for. */
    readonly addImages = (images: readonly ImagePickerItem[]): void =>
        this.change([...this.images, ...images].slice(0, MAX_IMAGES_PER_MESSAGE));

    readonly removeImage = (id: string): void => this.change(this.images.filter((image) => image.id !== id));

    /** Calls `onTakenAway` when one of these pictures is removed, until the returned function is called. */
    readonly follow = (images: readonly ImagePickerItem[], onTakenAway: () => void): (() => void) =>
        this.subscribe(() => {
            if (images.some((image) => !this.images.includes(image))) onTakenAway();
        });

    readonly clearImages = (): void => this.change([]);

    private expect(more: number): void {
        this.change(this.images, this.preparing + more);
    }

    /** An expected picture has arrived, or has failed and is null. */
    private receive(image: ImagePickerItem | null): void {
        this.preparing--;
        if (image) this.addImages([image]);
        else this.listeners.tell();
    }

    private roomOrTell(): number {
        if (this.images.length >= MAX_IMAGES_PER_MESSAGE) tellLimit();
        return MAX_IMAGES_PER_MESSAGE - this.images.length;
    }

    private change(images: readonly ImagePickerItem[], preparing = this.preparing): void {
        this.images = images;
        this.preparing = preparing;
        this.listeners.tell();
    }
}

function tellLimit(): void {
    Modal.alert(t('imageUpload.limitTitle'), t('imageUpload.limitMessage', { max: MAX_IMAGES_PER_MESSAGE }));
}

function tellFailed(count = 1): null {
    Modal.alert(t('imageUpload.uploadFailedTitle'), t('imageUpload.uploadFailedMessage', { count }));
    return null;
}

async function writePasted(base64: string): Promise<string> {
    if (!files.cacheDirectory) throw new Error('No cache directory to paste into');
    const uri = `${files.cacheDirectory}paste_${Date.now()}.png`;
    await files.write(uri, new Uint8Array(decodeBase64(base64.replace(/\s+/g, ''))));
    if (!((await files.size(uri)) > 0)) throw new Error('Could not determine pasted image size');
    return uri;
}

/** Null for a picture that is too large, of which the person has been told. Rejects one that cannot be read. */
async function previewForAsset(picture: LibraryPicture): Promise<ImagePickerItem | null> {
    const jpeg = await normalizePickedAssetForUpload(picture).finally(() => discardCopy(picture));
    if (jpeg.size > MAX_FILE_SIZE - SEAL_BYTES) {
        const facts = { name: picture.fileName || 'image', maxMb: MAX_MEGABYTES };
        Modal.alert(t('imageUpload.fileTooLargeTitle'), t('imageUpload.fileTooLargeMessage', facts));
        return null;
    }
    return { id: `${Date.now()}_${Math.random().toString(36).slice(2)}`, ...jpeg };
}

/**
 * Deletes the copy that the system made of a chosen or pasted picture. It has the full size, and may say where the
 * photo was taken.
 */
function discardCopy({ uri }: LibraryPicture): void {
    if (files.cacheDirectory && uri.startsWith(files.cacheDirectory)) files.delete(uri).catch(() => {});
}
