/** The paths of a status by what happened to them. A path can stand in several lists, and once in each. */
export interface StatusLists {
    staged: string[];
    modified: string[];
    created: string[];
    deleted: string[];
    renamed: string[];
    conflicted: string[];
    not_added: string[];
}

export interface StatusCounts {
    staged: number;
    modified: number;
    untracked: number;
    conflicted: number;
    total: number;
}

/** How one version of the output writes the two letters of an entry. */
interface StatusLetters {
    unchanged: string;
    renamed: string;
}

/** Sorts paths into the lists. Sets, because a large change has tens of thousands of paths. */
export class StatusSorter {
    private readonly lists = {
        staged: new Set<string>(),
        modified: new Set<string>(),
        created: new Set<string>(),
        deleted: new Set<string>(),
        renamed: new Set<string>(),
        conflicted: new Set<string>(),
        not_added: new Set<string>(),
    };

    constructor(private readonly letters: StatusLetters) {}

    /** Takes an entry's path with its letter in the index and its letter in the working tree. */
    add(path: string, index: string, workingDir: string): void {
        const { staged, created, modified, not_added: notAdded } = this.lists;
        if (index !== '?' && !this.letters.unchanged.includes(index)) {
            staged.add(path);
            if (index === 'A') created.add(path);
            else if (index !== 'M' || !created.has(path)) this.listOf(index)?.add(path);
        }
        // Added or deleted by both sides of a merge: the only conflicts without a "U".
        if (index === workingDir && 'AD'.includes(index)) this.lists.conflicted.add(path);
        if (workingDir === '?') notAdded.add(path);
        else if (workingDir === 'M') modified.add(path);
        else if (!this.letters.unchanged.includes(workingDir)) this.listOf(workingDir)?.add(path);
    }

    addUntracked(path: string): void {
        this.lists.not_added.add(path);
    }

    result(): StatusLists {
        const { lists } = this;
        return {
            staged: [...lists.staged],
            modified: [...lists.modified],
            created: [...lists.created],
            deleted: [...lists.deleted],
            renamed: [...lists.renamed],
            conflicted: [...lists.conflicted],
            not_added: [...lists.not_added],
        };
    }

    private listOf(letter: string): Set<string> | undefined {
        if (letter === 'M') return this.lists.modified;
        if (letter === 'D') return this.lists.deleted;
        if (letter === 'U') return this.lists.conflicted;
        return this.letters.renamed.includes(letter) ? this.lists.renamed : undefined;
    }
}

export function countStatus(lists: StatusLists, total: number): StatusCounts {
    return {
        staged: lists.staged.length,
        modified: lists.modified.length,
        untracked: lists.not_added.length,
        conflicted: lists.conflicted.length,
        total,
    };
}
