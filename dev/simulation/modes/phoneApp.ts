/**
 * The functions that a simulated user needs. They are bundled with all the code behind them, and each phone runs a copy
 * of the bundle.
 */
export { resolveComposerModes } from '@/components/composer/modes/composerModes';
export { resolveModelChange } from '@/components/session/compose/composerOffers';
export { ComposedSender } from '@/components/session/compose/sendComposed';
export { getPermissionAnswers } from '@/components/tools/prompts/permissionAnswers';
export { forkSession } from '@/hooks/session/forkSession';
export { resumeSession } from '@/hooks/session/resumeSession';
export { NO_WORKTREE } from '@/sync/newSession/start/jorviAgentSpawn';
export { StartedDraft } from '@/sync/newSession/start/startedDraft';
export { SessionStart } from '@/sync/newSession/start/startSession';
export { sessionSetAgentModes } from '@/sync/ops/agentModes';
export { kezComposerClear } from '@/sync/ops/kezComposer';
export { answerPermission } from '@/sync/ops/permissionAnswer';
export { saveSessionDraft } from '@/sync/ops/sessionDraft';
export { storage } from '@/sync/storage/storage';
export { sync } from '@/sync/sync';
