import { errorMessage } from '@/utils/errors/errorMessage';

export interface PictureState {
    uri: string | null;
    error: string | null;
}

const MOST_PICTURES = 50;

/** The opened pictures, in memory only, and the loads that views share. */
export function createAttachmentPictures(load: (sessionId: string, ref: string) => Promise<string | null>) {
    /** The least recently shown comes first. */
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
        /** Does not count as showing it. */
        peek: (ref: string): string | null => pictures.get(ref) ?? null,

        /** Tells the view its picture or the failure, unless the returned function is called first. */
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
