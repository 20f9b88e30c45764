import type { Message, ToolCall } from '@/sync/transcript/messageTypes';
import type { Metadata } from '@/wire/metadata';

interface CallProps {
    tool: ToolCall;
    metadata: Metadata | null;
    /** The work of the sub-agent that the call started. */
    messages: readonly Message[];
}

/** Props of a call's card and of the view inside it. Without a session nothing can be opened or answered. */
export interface ToolViewProps extends CallProps {
    sessionId?: string;
    messageId?: string;
}

/** Props of a call's page and of the view on it. */
export interface ToolFullViewProps extends CallProps {
    sessionId?: string;
    /** The file to show, of a patch that changes several. */
    focusFile?: string;
}
