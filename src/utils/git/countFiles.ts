/**
 * Replaces the lines of files by one with their numbers, which `parseStatusSummaryV2` reads. A "." follows the last line
 * of git's output: without it git has failed or was killed, and there is nothing to tell.
 */
const FILES = [
    '/^[12u] /{total++;staged+=($2!~/^[.]/);modified+=($2~/M/);conflicted+=/^u/;next}',
    '/^[?] /{total++;untracked++;next}',
    '/^[.]/{whole=1;next}',
    '{print}',
    'END{if(!whole)exit 1;print "# files",staged+0,modified+0,untracked+0,conflicted+0,total+0}',
].join(' ');

/** Adds the lines of all files up in one line, which `parseNumStat` reads like that of a file. */
const LINES =
    '/^[.]/{whole=1;next} {added+=$1;removed+=$2} END{if(!whole)exit 1;print added+0 "\\t" removed+0 "\\tall"}';

/** A shell without these programs prints what git prints, and that of Windows is asked for nothing else. */
const counted = (print: string, program: string, isOnWindows: boolean): string =>
    // The names may be in any encoding, at which some versions of awk stop.
    isOnWindows ? print : `true && (${print} && echo .) | LC_ALL=C awk '${program}' || ${print}`;

/**
 * Lets the computer count the files that a status of version 2 lists: a folder of packages that git does not ignore
 * holds tens of thousands.
 */
export const countFiles = (status: string, isOnWindows: boolean): string => counted(status, FILES, isOnWindows);

/** Lets the computer add up what "diff --numstat" prints for each file. */
export const countLines = (numStat: string, isOnWindows: boolean): string => counted(numStat, LINES, isOnWindows);
