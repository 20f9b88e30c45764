/*
 * Gives an instruction's text back to the draft of the session it belongs to.
 */
import { returnToDraft } from '@/sync/ops/sessionDraft';
import type { Instruction } from '@/sync/voice/voiceGate';

export const returnWords = ({ sessionId, text }: Instruction): boolean => returnToDraft(sessionId, text);
