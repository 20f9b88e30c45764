import { random } from '@/platform/cryptography/random';
import type { TranscriptRecord } from './agent/dialect';
import type { Computer } from './computer';
import type { Session } from './session';

export interface RewindPoint {
    id: string;
    text: string;
    timestamp: number;
}

/** The agents' own conversations. A copy of one, whole or cut after a turn, can continue in a new session. */
export class Conversations {
    private readonly copies = new Map<string, TranscriptRecord[]>();

    constructor(private readonly computer: Computer) {}

    /** Returns the id of the copy. */
    async copy(conversationId: string, cutAfter?: string): Promise<string> {
        const transcript = await (await this.sessionOf(conversationId)).record.readTranscript();
        const from = transcript.findIndex(({ message }) => message.id === cutAfter);
        if (cutAfter && from < 0) throw new Error('This turn is not in the conversation');
        // The chosen turn stays whole: the copy ends before the user speaks again.
        const end = cutAfter ? transcript.findIndex(({ record }, index) => index > from && isPrompt(record)) : -1;
        const copy = random.uuid();
        this.copies.set(
            copy,
            transcript.slice(0, end < 0 ? undefined : end).map(({ record }) => record),
        );
        return copy;
    }

    /** The records with which a session begins if it continues this conversation. */
    recordsOf(conversationId: string | undefined): TranscriptRecord[] {
        return (conversationId && this.copies.get(conversationId)) || [];
    }

    /** The user's turns, the oldest first. */
    async rewindPoints(conversationId: string): Promise<RewindPoint[]> {
        const transcript = await (await this.sessionOf(conversationId)).record.readTranscript();
        return transcript.flatMap(({ message, record }) =>
            isPrompt(record) ? [{ id: message.id, text: record.content.text, timestamp: message.createdAt }] : [],
        );
    }

    private async sessionOf(conversationId: string): Promise<Session> {
        for (const session of this.computer.sessions.values()) {
            const { claudeSessionId, codexThreadId } = await session.record.metadata();
            if ([claudeSessionId, codexThreadId].includes(conversationId)) return session;
        }
        throw new Error('This conversation is not on this computer');
    }
}

function isPrompt(record: TranscriptRecord): record is TranscriptRecord & { content: { text: string } } {
    return record.role === 'user';
}
