import { mkdirSync, mkdtempSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { basename, dirname, isAbsolute, join, relative, resolve, sep } from 'node:path';

export class OutsideScratchAreaError extends Error {
    constructor(path: string) {
        super(`Outside the scratch area: ${path}`);
        this.name = 'OutsideScratchAreaError';
    }
}

/**
 * The only part of the real disk that the simulated computer may see: a folder of its own under the system's temporary
 * folder, with the simulated user's home inside. Everything the phone asks for by path passes through `inside`.
 */
export class ScratchArea {
    readonly root: string;
    readonly home: string;
    /**
     * False once git could not make a repository, as on a new Mac, whose git only asks to be installed. Nothing calls it
     * after that, or it would ask at every look of the phone.
     */
    hasGit = true;
    /** Plays a computer on which git is not installed. */
    hidesGit = false;
    /** Deletes the area if the process ends before anybody has called `close`. */
    private readonly atExit = () => this.close();

    constructor() {
        this.root = realpathSync(mkdtempSync(join(tmpdir(), 'ombrix-computer-')));
        this.home = join(this.root, 'home', 'ada');
        mkdirSync(this.home, { recursive: true });
        process.once('exit', this.atExit);
    }

    /** The real path behind `path`, which may not exist yet; fails when it, or a link on the way, leaves the area. */
    inside(path: string, base = this.home): string {
        const absolute = this.absolute(path, base);
        const real = realPathOfExistingPart(absolute);
        const below = relative(this.root, real);
        if (below === '..' || below.startsWith(`..${sep}`) || isAbsolute(below)) {
            throw new OutsideScratchAreaError(path);
        }
        return real;
    }

    /** Checks the path like `inside`, but leaves links in it: agents keep the path with which they were started. */
    asWritten(path: string, base = this.home): string {
        this.inside(path, base);
        return this.absolute(path, base);
    }

    private absolute(path: string, base: string): string {
        const wanted = path === '~' || path.startsWith('~/') ? join(this.home, path.slice(1)) : path;
        return resolve(base, wanted);
    }

    close(): void {
        process.off('exit', this.atExit);
        for (let attempt = 1; ; attempt++) {
            try {
                rmSync(this.root, { recursive: true, force: true });
                return;
            } catch (error) {
                // An agent's git may still be writing into the area, so try again.
                if (attempt === 40) throw error;
                Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 50);
            }
        }
    }
}

function realPathOfExistingPart(path: string): string {
    try {
        return realpathSync(path);
    } catch (error) {
        if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
        return join(realPathOfExistingPart(dirname(path)), basename(path));
    }
}
