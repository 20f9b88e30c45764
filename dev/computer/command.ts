import type { Computer } from './computer';
import type { Scene } from './scenes/scene';
import { scenes } from './scenes/scenes';

/** Plays a line as a person types it at the prompt: a scene's name and its arguments. */
export async function runCommand(computer: Computer, line: string): Promise<string> {
    const [name = 'help', ...args] = words(line);
    if (name === 'help') return help(args[0]);
    return sceneNamed(name).run(computer, args);
}

function sceneNamed(name: string): Scene {
    const scene = scenes.find((candidate) => candidate.name === name);
    if (!scene) throw new Error(`No such command: ${name}. "help" lists them.`);
    return scene;
}

const WORTH_TRYING = ['permission', 'question', 'tools', 'subagent', 'history', 'machine', 'pair'];
const COLUMNS = 100;
const INDENT = '    ';

/**
 * Describes the scene `topic`, or all scenes for "all". Without a topic, describes those worth trying and names the
 * others.
 */
function help(topic: string | undefined): string {
    if (topic === 'all') return scenes.map(describe).join('\n');
    if (topic) return describe(sceneNamed(topic));
    const others = scenes.map(({ name }) => name).filter((name) => !WORTH_TRYING.includes(name));
    return [
        ...WORTH_TRYING.map((name) => describe(sceneNamed(name))),
        '',
        '"help NAME" tells of the others, "help all" of every one:',
        wrap(others.sort().join(' '), INDENT),
    ].join('\n');
}

const describe = ({ name, usage = '', help }: Scene) =>
    `${wrap(`${name} ${usage}`.trimEnd(), '')}\n${wrap(help, INDENT)}`;

/** Breaks lines at spaces and after the "|" between two choices. */
function wrap(text: string, indent: string): string {
    const lines = text.match(new RegExp(`.{1,${COLUMNS - indent.length - 1}}(?:[ |]|$)|\\S+`, 'g')) ?? [];
    return lines.map((line) => indent + line.trimEnd()).join('\n');
}

/** Splits the line at spaces, except within double quotes. */
function words(line: string): string[] {
    return Array.from(line.matchAll(/"([^"]*)"|\S+/g), ([word, quoted]) => quoted ?? word);
}
