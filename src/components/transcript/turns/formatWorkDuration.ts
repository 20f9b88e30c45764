/** "1h2m", "3m4s" or "5s". */
export function formatWorkDuration(milliseconds: number): string {
    // `Math.max` lets NaN through, and `|| 0` then makes it 0. Negative spans become 0 too.
    const seconds = Math.max(0, Math.floor(milliseconds / 1000)) || 0;
    const hours = Math.floor(seconds / 3600);
    const minutes = Math.floor((seconds % 3600) / 60);
    // From an hour on, seconds are dropped: 3725 gives "1h2m".
    if (hours > 0) return `${hours}h${minutes}m`;
    return minutes > 0 ? `${minutes}m${seconds % 60}s` : `${seconds}s`;
}
