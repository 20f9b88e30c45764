import { eventRecord } from './dialect';
import { mayChangeFiles } from './permissions';
import { finishedTool, type Toolbox } from './toolbox';
import type { Script, Turn, TurnHost } from './turn';

/** The modes that travel with a message. `serviceTier` is in the record, though the shared schema does not name it. */
export interface MessageModes {
    permissionMode?: string;
    model?: string | null;
    modelProviderId?: string;
    effort?: string | null;
    serviceTier?: string | null;
}

export interface UserMessage {
    /** The relay's id of the message. */
    id: string;
    text: string;
    /** How many files came with it. */
    files: number;
    meta: MessageModes;
}

export interface ReplyHost extends TurnHost {
    readonly mode: string;
    readonly toolbox: Toolbox;
}

const THOUGHTS = [
    'I should look at the code before I change anything.',
    'The quickest way is to see what the working copy looks like now.',
    'Let me find out where this happens first.',
] as const;

type Reply = (turn: Turn, toolbox: Toolbox, text: string) => Promise<void>;

/** Requests that get a special reply: the options that the agent itself offers, and questions about the code. */
const KNOWN_REQUESTS: [RegExp, Reply][] = [
    [/^leave it there$/i, (turn) => turn.say('All right. The changes stay in the working copy.')],
    [/^show me the diff$/i, showDiff],
    [/^commit it$/i, commit],
    [/^(where|which|how|why)\b.*\?$/i, lookUp],
];

async function showDiff(turn: Turn, toolbox: Toolbox): Promise<void> {
    const diff = (await turn.use(toolbox.look('git diff | head -n 60', 'Read the diff')))?.text;
    await turn.say(diff ? `\`\`\`diff\n${diff.trimEnd()}\n\`\`\`` : 'No file that git knows has changed.');
}

async function commit(turn: Turn, toolbox: Toolbox): Promise<void> {
    const outcome = await turn.use(toolbox.run('git add -A && git commit -m "Work of today"', 'Commit the changes'));
    if (!outcome) return turn.say('All right, nothing is committed.');
    await turn.say(outcome.isError ? 'There was nothing to commit.' : 'Committed. The working copy is clean.');
}

async function lookUp(turn: Turn, toolbox: Toolbox, question: string): Promise<void> {
    // Only letters, so that the word is safe in a command.
    const [word] = question
        .match(/[a-z]+/gi)!
        .slice(1)
        .sort((first, second) => second.length - first.length);
    const found = await turn.use(toolbox.look(`git grep -il -e '${word ?? 'TODO'}' | head -n 5`, 'Search the project'));
    const files = found?.text.split('\n').filter(Boolean) ?? [];
    if (files.length === 0) return turn.say(`I find nothing about "${word ?? question}" here. Can you name a file?`);
    await turn.say(`"${word}" comes up in these files:\n\n${files.map((file) => `- \`${file}\``).join('\n')}`);
}

/** What the agent does with a message of the user: it looks, works in the scratch repository, and reports. */
export function replyTo(host: ReplyHost, { text, files }: UserMessage): Script {
    const command = text.trim().split(/\s/, 1)[0];
    if (command === '/clear') return tell(host, 'Context was reset');
    if (command === '/compact') return tell(host, 'Compaction completed');
    const known = files === 0 && KNOWN_REQUESTS.find(([words]) => words.test(text.trim()));
    if (known) return (turn) => known[1](turn, host.toolbox, text);
    return async (turn) => {
        await turn.think(host.pace.pick(THOUGHTS));
        if (files > 0) await turn.say(`I see ${files === 1 ? 'your picture' : `your ${files} pictures`}.`);
        await turn.use(host.toolbox.look('git status --short', 'See what has changed'));
        if (host.mode === 'plan') {
            const plan = `# Plan\n\n1. Read the notes\n2. Add what was asked\n3. Run the tests\n\n> ${text}`;
            const approved = await turn.use(finishedTool('ExitPlanMode', { plan }, 'Plan approved', 'question'));
            if (!approved) return turn.say('All right, the plan stays on paper. What should I change about it?');
        }
        if (mayChangeFiles(host.mode)) await takeNote(turn, host, text);
        await turn.say(
            [
                `That is done: "${text.slice(0, 80)}".`,
                '',
                'What shall I do next?',
                '<options>',
                '    <option>Commit it</option>',
                '    <option>Show me the diff</option>',
                '    <option>Leave it there</option>',
                '</options>',
            ].join('\n'),
        );
    };
}

/** A change that can be seen in the working copy, so that the phone's file views have something to show. */
async function takeNote(turn: Turn, host: ReplyHost, text: string): Promise<void> {
    const note = `- ${text.replaceAll(/\s+/g, ' ').slice(0, 80)}`;
    const written = await turn.use(host.toolbox.addLine('NOTES.md', note));
    if (written) await turn.use(host.toolbox.look('git diff --stat', 'See the change'));
    else await turn.say('All right, I leave the files as they are.');
}

function tell(host: ReplyHost, message: string): Script {
    return async () => {
        await host.record.append([eventRecord(host.pace, { type: 'message', message })]);
    };
}
