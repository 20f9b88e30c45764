import { artifactEdit } from './account/artifactEdit';
import { artifacts } from './account/artifacts';
import { feed } from './account/feed';
import { linkDevice } from './account/linkDevice';
import { pair } from './account/pair';
import { profile } from './account/profile';
import { pushToken } from './account/pushToken';
import { services } from './account/services';
import { setting } from './account/setting';
import { social } from './account/social';
import { usage } from './account/usage';
import { cli } from './machine/cli';
import { computerSwitch } from './machine/computer';
import { fault } from './machine/fault';
import { machine } from './machine/machine';
import { resume } from './machine/resume';
import { spawn } from './machine/spawn';
import type { Scene } from './scene';
import { activity } from './session/activity';
import { avatar } from './session/avatar';
import { draft } from './session/draft';
import { fork } from './session/fork';
import { fullContext } from './session/fullContext';
import { goal } from './session/goal';
import { handoff } from './session/handoff';
import { limits } from './session/limits';
import { noSteering } from './session/noSteering';
import { rewind } from './session/rewind';
import { session } from './session/session';
import { sessions } from './session/sessions';
import { sideChat } from './session/sideChat';
import { use } from './session/use';
import { withdrawnModel } from './session/withdrawnModel';
import { workday } from './session/workday';
import { answer } from './tools/answer';
import { calls } from './tools/calls';
import { diffs } from './tools/diffs';
import { permission } from './tools/permission';
import { plan } from './tools/plan';
import { question } from './tools/question';
import { subagent } from './tools/subagent';
import { todo } from './tools/todo';
import { tools } from './tools/tools';
import { commandEchoes } from './transcript/commandEchoes';
import { contextReset } from './transcript/contextReset';
import { hidden } from './transcript/hidden';
import { history } from './transcript/history';
import { images } from './transcript/images';
import { notes } from './transcript/notes';
import { participant } from './transcript/participant';
import { transcript } from './transcript/transcript';
import { turn } from './transcript/turn';
import { config } from './voice/config';
import { gate } from './voice/gate';
import { resultVoice } from './voice/resultVoice';
import { task } from './voice/task';
import { voice } from './voice/voice';
import { git } from './workingCopy/git';
import { kezGit } from './workingCopy/kezGit';
import { manyFiles } from './workingCopy/manyFiles';

/** All that the simulated computer can play. A new scene is a file in the folder of its subject and a line here. */
export const scenes: readonly Scene[] = [
    pair,
    linkDevice,
    workday,
    machine,
    cli,
    use,
    session,
    sessions,
    turn,
    tools,
    calls,
    permission,
    question,
    answer,
    subagent,
    plan,
    diffs,
    git,
    kezGit,
    todo,
    goal,
    task,
    limits,
    fullContext,
    withdrawnModel,
    manyFiles,
    activity,
    noSteering,
    draft,
    contextReset,
    handoff,
    commandEchoes,
    notes,
    participant,
    resultVoice,
    images,
    avatar,
    voice,
    gate,
    config,
    spawn,
    resume,
    fork,
    rewind,
    sideChat,
    social,
    feed,
    artifactEdit,
    artifacts,
    usage,
    profile,
    services,
    pushToken,
    setting,
    transcript,
    history,
    hidden,
    computerSwitch,
    fault,
];
