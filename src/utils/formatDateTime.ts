/** The date and time as they are written in the phone's region. Empty if `time` is no time. */
export function formatDateTime(time: unknown): string {
    return typeof time === 'number' && Number.isFinite(time) && time > 0 ? new Date(time).toLocaleString() : '';
}
