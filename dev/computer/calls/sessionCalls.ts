import type { Call, SessionContext } from './call';
import { abort } from './session/abort';
import { bash } from './session/bash';
import { communication } from './session/communication';
import { gitState } from './session/gitState';
import { goalAction } from './session/goalAction';
import { killSession } from './session/killSession';
import { permission } from './session/permission';
import { readFile } from './session/readFile';
import { readFileAtRevision } from './session/readFileAtRevision';
import { ripgrep } from './session/ripgrep';
import { unsupported } from './session/unsupported';

/** Every call to a session. A new one is a file in `session/` and a line here. */
export const sessionCalls: readonly Call<SessionContext>[] = [
    permission,
    communication,
    abort,
    goalAction,
    killSession,
    bash,
    readFile,
    ripgrep,
    gitState,
    readFileAtRevision,
    ...unsupported,
];
