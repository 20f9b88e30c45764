/*
 * Sets how the voice gate behaves from now on, through its plan and its bypass, or opens a
 * confirmation. A choice changes only the fields it names, so several calls add up: after
 * no-bypass, deny changes the plan and the bypass stays forbidden.
 */
import { choice, count, type Scene } from '../scene';

export const gate: Scene = {
    name: 'gate',
    usage: 'by-text|allow|pending 15|deny|busy|no-bypass|forgets-bypass',
    help: 'What stands before spoken instructions; "busy" opens a confirmation that nobody answers',
    run: async ({ gate: voiceGate }, [given, seconds]) => {
        switch (choice(given, ['by-text', 'allow', 'pending', 'deny', 'busy', 'no-bypass', 'forgets-bypass'])) {
            case 'by-text':
                voiceGate.plan = 'byText';
                // The only choice that sets the bypass back to registered, and so the way back
                // from no-bypass and forgets-bypass.
                voiceGate.bypass = 'registered';
                return 'Instructions that destroy something are asked about';
            case 'allow':
                voiceGate.plan = 'allow';
                return 'Every instruction is allowed';
            case 'pending':
                // Rounded to whole seconds and never less than 1: 2.6 would become 3, and 0.4
                // would become 1 instead of 0.
                voiceGate.plan = { pendingSeconds: Math.max(1, Math.round(count(seconds, 15))) };
                return 'Every instruction is asked about';
            case 'deny':
                voiceGate.plan = 'deny';
                return 'Every instruction is refused';
            case 'no-bypass':
                voiceGate.bypass = 'forbidden';
                return 'No instruction can be approved for a whole session';
            case 'forgets-bypass':
                voiceGate.bypass = 'unregistered';
                return 'An approval for the session holds only once';
            case 'busy':
                // Touches neither plan nor bypass, so they hold as before.
                voiceGate.ask('another session', 'funds', count(seconds, 60));
                return 'Another confirmation is open';
        }
    },
};
