/**
 * Replaces the lines of new files by one with their number. A "." follows the last line of git's output: without it git
 * has failed or was killed, and there is nothing to tell.
 */
const COUNT = `/^[?] /{n++;next} /^[.]/{whole=1;next} {print} END{if(!whole)exit 1;print "# untracked",n+0}`;

/**
 * Lets the computer count the new files that a status of version 2 lists: a folder of packages that git does not ignore
 * holds tens of thousands. A shell without these commands, as that of Windows, prints all names.
 */
export const countNewFiles = (status: string): string =>
    // The names may be in any encoding, at which some versions of awk stop.
    `true && (${status} && echo .) | LC_ALL=C awk '${COUNT}' || ${status}`;
