import type { Session } from '@/sync/records';
import { t } from '@/text/t';

type Chat = Pick<Session, 'id'>;

export function sideChatLabel({ metadata }: Pick<Session, 'metadata'>, position: number): string {
    return metadata?.summary?.text.trim() || t('sideChat.tabLabel', { index: position + 1 });
}

/** The chosen chat, or the newest one if none is chosen. */
export function activeSideChat<Listed extends Chat>(chats: readonly Listed[], chosenId: string | null) {
    return chats.find(({ id }) => id === chosenId) ?? chats.at(-1);
}
