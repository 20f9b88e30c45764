/*
 * Returns an unsent message to the composer: `sync` gives back the messages kept under its local
 * id, the text joins the draft, and the pictures among those messages go to the tray.
 */
import { pictureTrayOf } from '@/components/composer/pictures/pictureTrays';
import { FileRecordSchema } from '@/components/tools/attachment/fileRecord';
import { peekAttachmentImage } from '@/components/tools/attachment/useAttachmentImage';
import { appendToDraft } from '@/sync/ops/sessionDraft';
import type { ImagePickerItem } from '@/sync/outgoing';
import { sync } from '@/sync/sync';
import type { Message, UserTextMessage } from '@/sync/transcript/messageTypes';

/** Puts a message that was not sent back into the session's composer, with its pictures. */
export function takeBackMessage(sessionId: string, { localId, text }: UserTextMessage): void {
    // Without a local id there is nothing to look up, so only the text comes back.
    const taken = localId === null ? [] : sync.takeBackMessage(localId);
    appendToDraft(sessionId, text);
    pictureTrayOf(sessionId).addImages(taken.flatMap((message) => pictureIn(sessionId, message) ?? []));
}

function pictureIn(sessionId: string, message: Message): ImagePickerItem | undefined {
    // Pictures are found in tool calls whose input parses as a file record. Other messages give
    // undefined, which the caller's `flatMap` drops.
    const file = message.kind === 'tool-call' ? FileRecordSchema.safeParse(message.tool.input).data : undefined;
    if (!file) return undefined;
    const { ref, name, size = 0, image = { width: 0, height: 0 } } = file;
    const uri = peekAttachmentImage(ref) ?? '';
    return { id: ref, uri, name, size, ...image, mimeType: 'image/jpeg', stored: { sessionId, ref } };
}
