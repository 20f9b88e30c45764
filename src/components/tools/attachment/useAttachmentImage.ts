import { useEffect, useState } from 'react';
import { createAttachmentPictures, type PictureState } from './attachmentPictures';
import { loadAttachmentDataUri } from './loadAttachmentDataUri';

const pictures = createAttachmentPictures(loadAttachmentDataUri);

/** Neither picture nor error while it loads, or without a reference. */
export function useAttachmentImage(sessionId: string, ref: string | undefined): PictureState {
    const [told, setTold] = useState<PictureState & { sessionId: string; ref: string }>();
    useEffect(() => {
        if (ref === undefined) return;
        return pictures.show(sessionId, ref, (state) => setTold({ ...state, sessionId, ref }));
    }, [sessionId, ref]);
    if (told?.sessionId === sessionId && told.ref === ref) return told;
    return { uri: ref === undefined ? null : pictures.peek(ref), error: null };
}
