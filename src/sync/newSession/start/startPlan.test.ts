/*
 * Checks how `planStart` turns a form, the known machines, the sessions and the settings into the
 * plan of a start, or refuses with a text for the user. Each case states only what differs from a
 * common ground: a form with the machine m1 selected, and beside it the Kez machine k1, which
 * names m1 as its sibling. The cases go from refusals to the agent's modes, then to the folder or
 * worktree, and end with the signature that tells whether two starts are the same.
 */
import { describe, expect, it } from 'vitest';
import type { MachineMetadata, Metadata } from '@/wire/metadata';
import type { Machine } from '../../records';
import { sampleMachine, sampleMetadata, sampleSession } from '../../storage/testing/sampleRecords';
import type { NewSessionDraft } from '../newSessionDraft';
import { useNewSessionDraft } from '../newSessionDraft';
import { planStart, type StartGiven } from './startPlan';

/**
 * The row that asks for "agy" relies on this list, which does not name it: Claude's usual modes
 * are expected there instead.
 */
const cliAvailability = { claude: true, codex: true, gemini: false, openclaw: false, detectedAt: 1 };

/**
 * Changes to the metadata belong in the second argument. A `metadata` among the `fields` would
 * replace the whole object that is built here, with its version and its list of agents.
 */
const daemon = (fields: Partial<Machine> = {}, metadata: Partial<MachineMetadata> = {}) =>
    sampleMachine({
        metadata: { ...sampleMachine().metadata!, jorviCliVersion: '1.4.0', cliAvailability, ...metadata },
        ...fields,
    });
/**
 * Each model has a single level named after it, so the effort in a plan shows which model it was
 * taken from. No defaults are set here, so the first entries count: "full" and "acme:m". Overrides
 * replace whole values, which is why the bot case has to repeat `newSession` beside `bots`.
 */
const kez = (fields: Partial<Machine> = {}, metadata: Partial<MachineMetadata> = {}) =>
    sampleMachine({
        id: 'k1',
        metadata: {
            ...sampleMachine().metadata!,
            machineKind: 'kez',
            siblingMachineId: 'm1',
            capabilities: { newSession: true },
            models: ['m', 'n'].map((id) => ({
                code: id,
                value: id,
                providerId: 'acme',
                thinkingLevels: [`${id}-low`],
            })),
            operatingModes: [
                { code: 'full', value: 'Full' },
                { code: 'ask', value: 'Auto' },
            ],
            ...metadata,
        },
        ...fields,
    });

/**
 * The draft is merged into the form, field by field. Everything else replaces the usual value as a
 * whole, so a case that changes one machine has to list the other one again if it needs it.
 */
type Given = Partial<Omit<StartGiven, 'draft'>> & { draft?: Partial<NewSessionDraft> };

function plan({ draft, ...given }: Given = {}) {
    // Starts from the initial state, not the current one, so no case depends on what another has
    // left in the store. The draft is spread last, so that a case can also set the selected
    // machine to null.
    const form = { ...useNewSessionDraft.getInitialState(), selectedMachineId: 'm1', ...draft };
    return planStart({ draft: form, machines: [daemon(), kez()], sessions: [], agentDefaults: {}, ...given });
}

const offline = { active: false };
const onKez = { agentType: 'kez' };
/**
 * The spaces around the name matter: the plan for a bot is expected to hold "Bo".
 */
const bot = { createsBot: true, botName: ' Bo ' };

describe('what stands in the way is told before anything is sent', () => {
    // Rows that look alike differ in what the Kez machine lacks: it is absent, offline, without
    // the ability to start sessions, without modes or without models. Each of these has a text of
    // its own, so the user learns what to do about it.
    it.each<[string, Given]>([
        ['Please select a machine', { draft: { selectedMachineId: null } }],
        ['This session’s computer is not registered with this account', { draft: { selectedMachineId: 'm9' } }],
        ['Give the bot a name', { draft: { ...bot, botName: ' ' }, machines: [daemon()] }],
        ['Ombrix Agent is not running on this computer', { draft: bot, machines: [daemon()] }],
        ['Ombrix CLI is offline on your computer. Run `ombrix daemon start`', { machines: [daemon(offline), kez()] }],
        ['Machine is offline', { draft: onKez, machines: [daemon(), kez(offline)] }],
        [
            'This machine cannot start Ombrix agent',
            { draft: onKez, machines: [daemon(), kez({}, { capabilities: {} })] },
        ],
        ['Ombrix Agent on this computer cannot create bots yet.', { draft: bot }],
        [
            'The selected agent configuration is unavailable',
            { draft: onKez, machines: [daemon(), kez({}, { operatingModes: [] })] },
        ],
        ['Kez has no model on this computer yet.', { draft: onKez, machines: [daemon(), kez({}, { models: [] })] }],
        ['Only Ombrix Agent knows where this project is', { draft: { selectedProjectId: 'p1' } }],
        [
            'The selected Ombrix Agent workspace is no longer available.',
            { draft: { ...onKez, selectedProjectId: 'p1', sessionType: 'worktree', worktreeKey: '/gone' } },
        ],
    ])('%s', (message, given) => {
        // The call is wrapped in a function because the error is thrown while planning. Given a
        // string, `toThrow` asks only that the message contains it, so a row may hold just a part
        // of the text.
        expect(() => plan(given)).toThrow(message);
    });

    it('only a harness that the form shows can be missing', () => {
        // Fixes the harness to Claude, as a form would that shows it. The only machine in the
        // first check is a Kez one, and the plan must then fail instead of moving on to another
        // harness.
        const shown = { harness: 'claude', modelMode: 'default', effortLevel: null, worktree: '__none__' };
        expect(() => plan({ shown, machines: [kez()], draft: { selectedMachineId: 'k1' } })).toThrow(
            'Ombrix CLI is not available on your computer. Run `ombrix daemon start`',
        );
        // The same unknown machine gets a different text in the table above, where nothing is
        // `shown`.
        expect(() => plan({ shown, draft: { selectedMachineId: 'm9' } })).toThrow('Please select a machine');
    });
});

describe('how the agent works', () => {
    // Differs from `usual` in all three fields, so a fallback in any one of them is noticed.
    const chosen = { permissionMode: 'plan', modelMode: 'claude-sonnet-5', effortLevel: 'high' };
    // What Claude gets from a daemon of version 1.4.0 without choices or settings. With 1.0.0 the
    // permission mode is expected to be "default" instead of "auto".
    const usual = { permissionMode: 'auto', modelMode: 'claude-opus-5', effortLevel: 'medium' };

    // A row may name fewer fields than a plan has modes: the one for an old daemon looks at the
    // permission mode alone. In the second row no effort is chosen, so the usual one is expected
    // along with the other two.
    it.each<[string, Given, object]>([
        ['as chosen', { draft: chosen }, chosen],
        ['as usual, where the choice is unknown', { draft: { permissionMode: 'x', modelMode: 'y' } }, usual],
        ['by the settings', { agentDefaults: { claude: { effortLevel: 'max' } } }, { ...usual, effortLevel: 'max' }],
        [
            'as usual, where the settings name a model that is gone',
            { agentDefaults: { claude: { modelMode: 'x' } } },
            usual,
        ],
        [
            'without what an old daemon lacks',
            { machines: [daemon({}, { jorviCliVersion: '1.0.0' })] },
            { permissionMode: 'default' },
        ],
        ['as usual, where another harness takes over', { draft: { ...chosen, agentType: 'agy' } }, { ...usual }],
        [
            'by the order of a Kez machine',
            { draft: onKez },
            { permissionMode: 'full', modelMode: 'acme:m', effortLevel: 'm-low' },
        ],
        [
            'by the model chosen',
            { draft: { ...onKez, modelMode: 'acme:n' } },
            { modelMode: 'acme:n', effortLevel: 'n-low' },
        ],
    ])('%s', (_, given, modes) => {
        expect(plan(given).modes).toMatchObject(modes);
    });
});

describe('where it works', () => {
    // Projects and workspaces are known only through the metadata of sessions; no list of them is
    // handed to the plan.
    const shop = { id: 'p1', kind: 'git', name: 'Shop' };
    const workspace = { id: 'w1', kind: 'worktree', name: 'w' };
    const session = (fields: Partial<Metadata>) => sampleSession({ metadata: sampleMetadata(fields) });
    // These two make /shop the project p1 and /shop/w its workspace w1. The folder /shop/v is in
    // neither, so the rows that use it expect no target, only the path as the worktree.
    const sessions = [
        session({ path: '/shop', project: shop }),
        session({ path: '/shop/w', project: shop, workspace }),
    ];
    // Without `as const` the value would widen to a plain string.
    const anew = { sessionType: 'worktree' } as const;
    const inShop = { ...onKez, selectedPath: '/shop' };

    // The worktree is "__none__" for the folder itself, "__new__" for one still to be made, or the
    // path of an existing one. `worktreeMachine` is the machine that makes a new one: the daemon
    // m1 even if the agent runs on k1, and null if the daemon is offline or the target is a new
    // workspace. A path with "~" is expected in full, so "~/app" becomes "/home/ada/app".
    it.each<[string, Given, object]>([
        ['the home folder', {}, { directory: '/home/ada', worktree: '__none__', target: null }],
        ['a worktree made by the daemon', { draft: anew }, { worktree: '__new__', worktreeMachine: { id: 'm1' } }],
        ['the same for Kez', { draft: { ...onKez, ...anew } }, { worktree: '__new__', worktreeMachine: { id: 'm1' } }],
        [
            'the folder itself, where nobody can make a worktree',
            { draft: { ...onKez, ...anew }, machines: [daemon(offline), kez()] },
            { worktree: '__none__', worktreeMachine: null },
        ],
        [
            'an existing worktree',
            { draft: { ...anew, selectedPath: '~/app', worktreeKey: '/w' } },
            { directory: '/home/ada/app', worktree: '/w' },
        ],
        [
            'the project of a folder, as the list of recent ones writes it',
            {
                draft: { ...onKez, selectedPath: '~/shop' },
                sessions: [session({ path: '/home/ada/shop', project: shop })],
            },
            { target: { kind: 'project', id: 'p1' } },
        ],
        ['the project of a folder', { draft: inShop, sessions }, { target: { kind: 'project', id: 'p1' } }],
        [
            'a new workspace, without git from here',
            { draft: { ...onKez, ...anew, selectedProjectId: 'p1' }, sessions },
            { target: { kind: 'newWorkspace', projectId: 'p1' }, worktree: '__new__', worktreeMachine: null },
        ],
        [
            'a workspace',
            { draft: { ...inShop, ...anew, worktreeKey: '/shop/w' }, sessions },
            { target: { kind: 'workspace', id: 'w1' } },
        ],
        [
            'a worktree that somebody else has made in a project',
            { draft: { ...inShop, ...anew, worktreeKey: '/shop/v' }, sessions },
            { target: null, worktree: '/shop/v' },
        ],
        [
            'the same, where the project was chosen by its name',
            { draft: { ...onKez, ...anew, selectedProjectId: 'p1', worktreeKey: '/shop/v' }, sessions },
            { target: null, worktree: '/shop/v' },
        ],
        [
            'where the caller says',
            { draft: inShop, sessions, jorviAgentTarget: null },
            { target: null, directory: '/shop' },
        ],
        [
            'a bot, whatever is written in the form',
            {
                draft: { ...bot, input: 'Hi' },
                machines: [daemon(), kez({}, { capabilities: { newSession: true, bots: true } })],
            },
            { target: { kind: 'bot', name: 'Bo' }, harness: 'kez', firstMessage: { text: '' } },
        ],
    ])('%s', (_, given, expected) => {
        // The partial match reaches into nested objects, so an id is enough to recognise a whole
        // machine. A null in the table is matched exactly, which lets a row insist that there is
        // no target.
        expect(plan(given)).toMatchObject(expected);
    });
});

it('the same choices are the same request', () => {
    const { signature } = plan();
    // The words are not part of the signature; `SessionStarter` compares them separately. The path
    // " ~ " means the home folder once trimmed, which is also where a form without a path leads.
    expect(plan({ draft: { input: 'Other words', selectedPath: ' ~ ' } }).signature).toBe(signature);
    // Each draft changes one thing: the folder, the worktree, the effort or the harness.
    const others = [{ selectedPath: '/a' }, { sessionType: 'worktree' as const }, { effortLevel: 'low' }, onKez];
    const signatures = others.map((draft) => plan({ draft }).signature);
    // Five different values prove more than four comparisons with the first would: the changed
    // plans must also differ from one another.
    expect(new Set([signature, ...signatures]).size).toBe(5);
});
