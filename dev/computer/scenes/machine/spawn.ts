/*
 * Stores how the next starts shall go, without starting anything itself. Each call replaces the
 * whole value, so seconds, times or a message from an earlier call do not linger.
 */
import { choice, count, type Scene } from '../scene';

export const spawn: Scene = {
    name: 'spawn',
    usage: 'ok|slow 5|pending 3|error ["text"]|folder|lost-first-message',
    help: 'How the next starts of a session go ("pending" only for Kez)',
    run: async ({ launches, relay }, [given, value]) => {
        const kind = choice(given, ['ok', 'slow', 'pending', 'error', 'folder', 'lost-first-message']);
        switch (kind) {
            case 'slow':
                launches.spawn = { kind, seconds: count(value, 5) };
                break;
            case 'pending':
                launches.spawn = { kind, times: count(value, 3) };
                break;
            case 'error':
                launches.spawn = { kind, message: value ?? 'The agent is not installed on this computer' };
                break;
            case 'lost-first-message':
                // The start itself goes well; the relay loses the answer to one message
                // afterwards. A later call of this scene does not take that fault back.
                launches.spawn = { kind: 'ok' };
                relay.faults.set({ kind: 'lostAnswer', at: 'POST /v3/sessions/{id}/messages', times: 1 });
                break;
            default:
                launches.spawn = { kind };
        }
        return `Starts go "${kind}"`;
    },
};
