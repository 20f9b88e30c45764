import type { Ref } from 'react';
import type { Session } from '@/sync/records';

/** What lies over the list, and the callbacks that hear where it is scrolled to. */
export interface ChatListSurroundings {
    /** Room beyond the oldest entry, for a header that lies over the list. */
    topContentInset?: number;
    /** Room below the newest entry, for a dock that floats over the list. */
    bottomContentInset?: number;
    /** How far above the bottom edge the button to the newest entry stands, when the dock floats. */
    scrollButtonInset?: number;
    headerOverlayHeight?: number;
    /** Called when entries come to lie under the header, and when they no longer do. */
    onHeaderBackdropVisibilityChange?: (isVisible: boolean) => void;
    /** Called when the list reaches its newest end, and when it leaves that end. */
    onBottomDockVisibilityChange?: (isVisible: boolean) => void;
}

/** Lets the screen around the list move it. */
export interface TranscriptHandle {
    /** To be called when the user has sent something that is about to be listed. */
    showSent(): void;
}

export interface ChatListProps extends ChatListSurroundings {
    handleRef?: Ref<TranscriptHandle>;
    session: Session;
    /** Whether the screen has the focus. */
    active?: boolean;
}
