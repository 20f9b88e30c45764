import { quoteShellPath } from '@/utils/paths/quoteShellPath';
import { isOnWindows } from '../../ops/sessionMetadata';
import { type Fetched, fetchText, MOST_AT_ONCE, type PrintedText, plainText, versionMark } from './printedText';

interface PrintedList<List> {
    sessionId: string;
    /** The commands that print the list, such as `commandFor` also lets pass to Windows, which gets nothing else. */
    print: string;
    read(text: string): List;
}

/** What a phone that went away in the middle has left behind is removed after this time. */
const ABANDONED_MINUTES = 60;

/** Each list of this phone has a file of its own, so that phones and lists don't disturb each other. */
const names = new Map<string, string>();

function nameOf(key: string): string {
    const name = names.get(key) ?? `${versionMark()}-${names.size}`;
    names.set(key, name);
    return name;
}

/**
 * Git runs once for a list: the computer keeps it in a file until its last piece has gone. That file lies in the
 * repository's git folder, where only its owner writes and no status shows it. Where it cannot be written, as on a full disk,
 * git prints the list again for each piece.
 */
function listText<List>({ sessionId, print, read }: PrintedList<List>, name: string): PrintedText<List> {
    const kept = `kept=$(git rev-parse --git-path ${name})`;
    // Without separators the shell leaves a path with blanks whole, also where it stands without quotes.
    const script = (held: string) =>
        [
            `exec 2> /dev/null; set -f; IFS=; ${kept} || exit`,
            `find \${kept%/*} -maxdepth 1 -type f -name 'ombrix-????????-[0-9]*' -mmin +${ABANDONED_MINUTES} -exec rm -f {} +`,
            // A run whose phone has lost the line goes on, beside the next one. So each writes a file of its own.
            `own=$kept-$$; list() { ${print}; }; print() { if test -f $own; then cat $own; else list; fi; }`,
            '{ true > $own; } && list > $own || { rm -f $own; list > /dev/null || exit; }',
            `version=$(print | cksum) || { rm -f $own; exit 1; }; echo ${versionMark()} $version`,
            `if test $version != '${held}'; then test \${version#* } -gt ${MOST_AT_ONCE} && { mv -f $own $kept; exit 0; }`,
            'print; fi; rm -f $own',
        ].join('; ');
    return {
        sessionId,
        // If the script fails, the commands alone tell why.
        ask: (held) => (isOnWindows(sessionId) ? print : `{ sh -c ${quoteShellPath(script(held))}; } || (${print})`),
        print: () => `{ ${kept}; if test -f "$kept"; then cat "$kept"; else ${print}; fi; }`,
        cleanUp: `rm -f "$(git rev-parse --git-path ${name})"`,
        mostBytes: Number.POSITIVE_INFINITY,
        form: 'list',
        read: async (arrived) => read((await plainText(arrived)) ?? ''),
    };
}

const running = new Map<string, Promise<unknown>>();
const waiting = new Map<string, Promise<unknown>>();

/**
 * Fetches a list as it is now, or after the fetch that is under way: that one may have begun before the last change.
 * Whoever asks meanwhile shares the next one.
 */
export function fetchList<List>(list: PrintedList<List>): Promise<Fetched<List>> {
    const key = `${list.sessionId}\n${list.print}`;
    const begin = () => {
        const fetched = fetchText(listText(list, nameOf(key))).finally(() => running.delete(key));
        running.set(key, fetched);
        return fetched;
    };
    const current = running.get(key);
    if (!current) return begin();
    const follow = () => {
        waiting.delete(key);
        return begin();
    };
    const next = waiting.get(key) ?? current.then(follow, follow);
    waiting.set(key, next);
    return next as Promise<Fetched<List>>;
}
