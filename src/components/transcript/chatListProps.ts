import type { Ref } from 'react';
import type { Session } from '@/sync/records';

/** What lies over the list, and who wants to know where it stands. */
export interface ChatListSurroundings {
    /** Room beyond the oldest entry, for a header that lies over the list. */
    topContentInset?: number;
    /** Room below the newest entry, for a dock that floats over the list. */
    bottomContentInset?: number;
    /** How far above the bottom edge the button to the newest entry stands, when the dock floats. */
    scrollButtonInset?: number;
    headerOverlayHeight?: number;
    /** Whether entries lie under the header. */
    onHeaderBackdropVisibilityChange?: (isVisible: boolean) => void;
    /** Whether the list stands at its newest end. */
    onBottomDockVisibilityChange?: (isVisible: boolean) => void;
}

/** How the screen round it moves the list. */
export interface TranscriptHandle {
    /** The person has sent something that is about to be listed. */
    showSent(): void;
}

export interface ChatListProps extends ChatListSurroundings {
    handleRef?: Ref<TranscriptHandle>;
    session: Session;
    /** The screen has the focus. */
    active?: boolean;
}
