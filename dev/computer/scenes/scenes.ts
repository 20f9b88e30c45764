import { activity } from './activity';
import { answer } from './answer';
import { artifactEdit } from './artifactEdit';
import { artifacts } from './artifacts';
import { avatar } from './avatar';
import { calls } from './calls';
import { cli } from './cli';
import { commandEchoes } from './commandEchoes';
import { computerSwitch } from './computer';
import { config } from './config';
import { contextReset } from './contextReset';
import { diffs } from './diffs';
import { draft } from './draft';
import { fault } from './fault';
import { feed } from './feed';
import { fork } from './fork';
import { fullContext } from './fullContext';
import { gate } from './gate';
import { git } from './git';
import { goal } from './goal';
import { handoff } from './handoff';
import { hidden } from './hidden';
import { history } from './history';
import { images } from './images';
import { kezGit } from './kezGit';
import { limits } from './limits';
import { linkDevice } from './linkDevice';
import { machine } from './machine';
import { manyFiles } from './manyFiles';
import { noSteering } from './noSteering';
import { pair } from './pair';
import { participant } from './participant';
import { permission } from './permission';
import { plan } from './plan';
import { profile } from './profile';
import { pushToken } from './pushToken';
import { question } from './question';
import { resultVoice } from './resultVoice';
import { resume } from './resume';
import { rewind } from './rewind';
import type { Scene } from './scene';
import { services } from './services';
import { session } from './session';
import { sessions } from './sessions';
import { setting } from './setting';
import { sideChat } from './sideChat';
import { social } from './social';
import { spawn } from './spawn';
import { subagent } from './subagent';
import { task } from './task';
import { todo } from './todo';
import { tools } from './tools';
import { transcript } from './transcript';
import { turn } from './turn';
import { usage } from './usage';
import { use } from './use';
import { voice } from './voice';
import { withdrawnModel } from './withdrawnModel';
import { workday } from './workday';

/** Everything that the simulated computer can play. A new scene is a file beside this one and a line here. */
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
