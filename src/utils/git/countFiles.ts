/**
 * Replaces the lines of files by one with their numbers, which `parseStatusSummaryV2` reads. A "." follows the last line
 * of git's output: without it git has failed or was killed, and there is nothing to tell.
 */
const COUNT = [
    '/^[12u] /{total++;staged+=($2!~/^[.]/);modified+=($2~/M/);conflicted+=/^u/;next}',
    '/^[?] /{total++;untracked++;next}',
    '/^[.]/{whole=1;next}',
    '{print}',
    'END{if(!whole)exit 1;print "# files",staged+0,modified+0,untracked+0,conflicted+0,total+0}',
].join(' ');

/**
 * Lets the computer count the files that a status of version 2 lists: a folder of packages that git does not ignore
 * holds tens of thousands. A shell without these commands, as that of Windows, prints all names.
 */
export const countFiles = (status: string): string =>
    // The names may be in any encoding, at which some versions of awk stop.
    `true && (${status} && echo .) | LC_ALL=C awk '${COUNT}' || ${status}`;
