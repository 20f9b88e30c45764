/*
 * Moves the current session between terminal and phone. The side is kept in the session's state,
 * so each call turns it round.
 */
import { ClaudeDialect } from '../../agent/claudeDialect';
import type { Scene } from '../scene';

export const handoff: Scene = {
    name: 'handoff',
    help: 'The session goes to the terminal, and with the next call back to the phone',
    run: async (computer) => {
        const session = await computer.session();
        // Read before the update, as the lines below need the new side. An unset field counts as
        // the phone, so the first call goes to the terminal.
        const toTerminal = !session.record.state.controlledByUser;
        await session.record.updateState((state) => {
            state.controlledByUser = toTerminal;
        });
        // Sessions with another dialect change sides without a typed line.
        if (toTerminal && session.dialect instanceof ClaudeDialect) {
            await session.record.append(session.dialect.typedInTerminal('I take over here'));
        }
        await session.tell({ type: 'switch', mode: toTerminal ? 'local' : 'remote' });
        return `Session ${session.id} is driven from the ${toTerminal ? 'terminal' : 'phone'}`;
    },
};
