import type { Computer } from '../computer';

/** Makes something happen on the computer or in its account, and says in a sentence what to look for. */
export interface Scene {
    name: string;
    /** The arguments, as help shows them. */
    usage?: string;
    help: string;
    run(computer: Computer, args: string[]): Promise<string>;
}

/** Checks that the scene knows the given word. Without one, returns the first. */
export function choice<Word extends string>(given: string | undefined, words: readonly [Word, ...Word[]]): Word {
    if (given === undefined) return words[0];
    const found = words.find((word) => word === given);
    if (!found) throw new Error(`Not "${given}", but one of: ${words.join(', ')}`);
    return found;
}

export function count(given: string | undefined, otherwise: number): number {
    const value = given === undefined ? otherwise : Number(given);
    if (!Number.isFinite(value) || value < 0) throw new Error(`Not a number: ${given}`);
    return value;
}
