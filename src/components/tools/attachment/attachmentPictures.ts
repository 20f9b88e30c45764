import { errorMessage } from '@/utils/errors/errorMessage';

export interface PictureState {
    uri: string | null;
    error: string | null;
}

const MOST_PICTURES = 50;

/** Keeps decrypted pictures, in memory only. Views that want the same picture share one load. */
export function createAttachmentPictures(load: (sessionId: string, ref: string) => Promise<string | null>) {
    /** By reference. The picture that was shown least recently comes first, and is dropped first. */
    const pictures = new Map<string, string>();
    const loads = new Map<string, Promise<PictureState>>();

    function keep(ref: string, uri: string): void {
        pictures.delete(ref);
        pictures.set(ref, uri);
        if (pictures.size > MOST_PICTURES) pictures.delete(pictures.keys().next().value!);
    }

    function join(sessionId: string, ref: string): Promise<PictureState> {
        const running =
            loads.get(ref) ??
            load(sessionId, ref)
                .then(
                    (uri) => ({ uri, error: uri ? null : 'decrypt_failed' }),
                    (error) => ({ uri: null, error: errorMessage(error, '') || 'unknown' }),
                )
                .finally(() => loads.delete(ref));
        loads.set(ref, running);
        return running;
    }

    return {
        /** Reads a picture without marking it as recently shown. */
        peek: (ref: string): string | null => pictures.get(ref) ?? null,

        /** Passes the picture or the failure to `tell`, unless the returned function is called first. */
        show(sessionId: string, ref: string, tell: (state: PictureState) => void): () => void {
            let isCurrent = true;
            const settle = (state: PictureState) => {
                if (!isCurrent) return;
                if (state.uri) keep(ref, state.uri);
                tell(state);
            };
            const uri = pictures.get(ref);
            if (uri) settle({ uri, error: null });
            else void join(sessionId, ref).then(settle);
            return () => {
                isCurrent = false;
            };
        },
    };
}
