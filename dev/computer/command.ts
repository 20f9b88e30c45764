import type { Computer } from './computer';
import { scenes } from './scenes/scenes';

/** Plays a line as a person types it at the prompt: a scene's name and its arguments. */
export async function runCommand(computer: Computer, line: string): Promise<string> {
    const [name = 'help', ...args] = words(line);
    if (name === 'help') return help();
    const scene = scenes.find((candidate) => candidate.name === name);
    if (!scene) throw new Error(`No such command: ${name}. "help" lists them.`);
    return scene.run(computer, args);
}

function help(): string {
    const rows = scenes.map(({ name, usage = '', help }) => [`${name} ${usage}`.trimEnd(), help] as const);
    const width = Math.min(44, Math.max(...rows.map(([call]) => call.length)));
    return rows.map(([call, text]) => `${call.padEnd(width)}  ${text}`).join('\n');
}

/** Parts the line at blanks; double quotes keep a text with blanks together. */
function words(line: string): string[] {
    return Array.from(line.matchAll(/"([^"]*)"|\S+/g), ([word, quoted]) => quoted ?? word);
}
