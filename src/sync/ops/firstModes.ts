import { defined } from '@/utils/values/defined';
import type { AgentModeKey, AgentModes, Session } from '../records';
import { sessionOf } from '../storage/sessionOf';
import { sessionSetAgentModes } from './agentModes';

/** Modes in which an agent changes nothing. */
const READING_MODES = ['plan', 'read-only'];

/**
 * Whether somebody has chosen this mode in the session, here or on another device. A session's record begins with the
 * modes that the computer was asked for, so any other mode was chosen later. If none was asked for, the record may show
 * a setting of the agent itself. Then only a mode in which the agent changes nothing counts as chosen.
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
 * Gives a new session the modes of its source, or of the form that started it. The session may have been on a screen
 * before: a permission mode, model or effort that somebody has chosen there stays. `asked` are the modes that the
 * computer may have written into the session's record.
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
