import { defined } from '@/utils/values/defined';
import type { AgentModeKey, AgentModes, Session } from '../records';
import { sessionOf } from '../storage/sessionOf';
import { sessionSetAgentModes } from './agentModes';

/** In these an agent changes nothing. */
const READING_MODES = ['plan', 'read-only'];

/**
 * Whether somebody has chosen what the session works in, here or on another device. Its record begins with what the
 * computer was asked for, if it names a mode at all. Where nothing was asked for, the agent may have settings of its own:
 * only a mode with fewer rights then passes for a choice.
 */
function isChosen(session: Session, key: AgentModeKey, asked: readonly AgentModes[]): boolean {
    const isChosenHere = key === 'permissionMode' && session.modeChoices !== undefined;
    if (isChosenHere || session.unwrittenModes?.[key]) return true;
    const mode = session[key];
    if (!mode) return false;
    const known = asked.flatMap((modes) => modes[key] ?? []);
    return known.length > 0 ? !known.includes(mode) : READING_MODES.includes(mode);
}

/**
 * Gives a new session the modes of its source, or of the form that started it. It may have been on a screen before: what
 * somebody has chosen in it by then stays, each kind for itself. `asked` is what its computer may have written down.
 */
export function setFirstModes(sessionId: string, modes: AgentModes, asked: readonly AgentModes[]): void {
    const session = sessionOf(sessionId);
    if (!session) return;
    const unchosen = (key: AgentModeKey) => (isChosen(session, key, asked) ? undefined : modes[key]);
    const given = defined({
        permissionMode: unchosen('permissionMode'),
        modelMode: unchosen('modelMode'),
        effortLevel: unchosen('effortLevel'),
    });
    if (Object.keys(given).length > 0) sessionSetAgentModes(sessionId, given);
}
