import type { Call, MachineContext } from './call';
import { bash } from './machine/bash';
import { configGet } from './machine/configGet';
import { configSet } from './machine/configSet';
import { copyConversation } from './machine/copyConversation';
import { listRewindPoints } from './machine/listRewindPoints';
import { resumeSession } from './machine/resumeSession';
import { spawnSession } from './machine/spawnSession';
import { stopDaemon } from './machine/stopDaemon';
import { stopSession } from './machine/stopSession';
import { voiceGateCheck } from './machine/voiceGateCheck';
import { voiceGateRespond } from './machine/voiceGateRespond';
import { voiceGateStatus } from './machine/voiceGateStatus';
import { voiceTranscribe } from './machine/voiceTranscribe';

/** Every call to a machine. A new one is a file in `machine/` and a line here. */
export const machineCalls: readonly Call<MachineContext>[] = [
    spawnSession,
    resumeSession,
    stopSession,
    stopDaemon,
    bash,
    ...copyConversation,
    ...listRewindPoints,
    voiceTranscribe,
    voiceGateCheck,
    voiceGateRespond,
    voiceGateStatus,
    configGet,
    configSet,
];
