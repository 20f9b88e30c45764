import { createId } from '@paralleldrive/cuid2';
import { type SessionEnvelope, type SessionEvent, type SessionRole, sessionEnvelopeSchema } from './sessionEnvelope';

type EnvelopeOptions = Partial<Omit<SessionEnvelope, 'role' | 'ev'>>;

/** Builds an envelope, by default with a fresh id and the present time. Empty options are left out. */
export function createEnvelope(role: SessionRole, ev: SessionEvent, options: EnvelopeOptions = {}): SessionEnvelope {
    const { turn, subagent, claudeUuid, codexItemId, usage } = options;
    return sessionEnvelopeSchema.parse({
        id: options.id ?? createId(),
        time: options.time ?? Date.now(),
        role,
        ...(turn && { turn }),
        ...(subagent && { subagent }),
        ...(claudeUuid && { claudeUuid }),
        ...(codexItemId && { codexItemId }),
        ...(usage && { usage }),
        ev,
    });
}
