/*
 * Turns an app manifest of unknown shape into short lines of text. Fields are read through
 * `fieldsOf` and `textOrEmpty`, so a missing or mistyped part drops out or gets a fallback instead
 * of throwing.
 */
import { fieldsOf, textOrEmpty } from '@/utils/values/fields';

export function getBuildConfig(manifest: unknown): Record<string, unknown> {
    return fieldsOf(fieldsOf(fieldsOf(manifest).extra).app);
}

export function formatVersionLine(manifest: unknown): string {
    const { version, runtimeVersion } = fieldsOf(manifest);
    const runtime = textOrEmpty(runtimeVersion);
    return (textOrEmpty(version) || '1.0.0') + (runtime && ` / runtime ${runtime}`);
}

export function formatBuildSubtitle(config: Record<string, unknown>): string | undefined {
    const time = formatUtcTimestamp(textOrEmpty(config.buildCommitTimestamp));
    const hash = textOrEmpty(config.buildCommitSha).slice(0, 7);
    if (!time && !hash) return undefined;
    return `Commit${time && ` ${time}`}${hash && ` / ${hash}`}`;
}

/** To the minute. A text that is no time is returned as it is. */
export function formatUtcTimestamp(text: string): string {
    const date = new Date(text);
    // The check has to come first, because `toISOString` throws a RangeError for an invalid date.
    return Number.isNaN(date.getTime()) ? text : `${date.toISOString().slice(0, 16).replace('T', ' ')} UTC`;
}
