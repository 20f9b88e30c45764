import { useEffect, useState } from 'react';
import { useSocketStatus } from '@/sync/storage/hooks/accountHooks';
import { createAttachmentPictures, type PictureState } from './attachmentPictures';
import { loadAttachmentDataUri } from './loadAttachmentDataUri';

const pictures = createAttachmentPictures(loadAttachmentDataUri);

/** The picture, if it was shown lately and is still in memory. */
export const peekAttachmentImage = pictures.peek;

/**
 * Gives neither picture nor error while loading, or without a reference. A failed load is tried again with each new
 * connection.
 */
export function useAttachmentImage(sessionId: string, ref: string | undefined): PictureState {
    const { lastConnectedAt: connection } = useSocketStatus();
    const [told, setTold] = useState<PictureState & { sessionId: string; ref: string; connection: number | null }>();
    useEffect(() => {
        if (ref === undefined) return;
        return pictures.show(sessionId, ref, (state) => setTold({ ...state, sessionId, ref, connection }));
    }, [sessionId, ref, connection]);
    const isCurrent = told?.sessionId === sessionId && told.ref === ref;
    if (isCurrent && (told.uri || told.connection === connection)) return told;
    return { uri: ref === undefined ? null : pictures.peek(ref), error: null };
}
