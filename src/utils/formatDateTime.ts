/** In the words of the phone's region. Empty for what is no time. */
export function formatDateTime(time: unknown): string {
    return typeof time === 'number' && Number.isFinite(time) && time > 0 ? new Date(time).toLocaleString() : '';
}
