const DAY_MS = 86_400_000;

// Creating a formatter costs more than formatting all times of a list, and the formatter keeps the time zone of its
// creation. So each return to the list creates new ones.
let madeAt: number | undefined;
let timeOfDay: Intl.DateTimeFormat | undefined;
let weekday: Intl.DateTimeFormat | undefined;

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** When a session was last active, as short as a list needs it: a time, a weekday, or a date. */
export function formatSessionListTimestamp(time: number, now = Date.now()): string {
    const date = new Date(time);
    // A formatter throws for an invalid date.
    if (Number.isNaN(date.getTime())) return '';
    if (now !== madeAt) {
        madeAt = now;
        timeOfDay = undefined;
        weekday = undefined;
    }
    if (now - time < DAY_MS) {
        timeOfDay ??= new Intl.DateTimeFormat(undefined, { hour: 'numeric', minute: '2-digit' });
        return timeOfDay.format(date);
    }
    if (now - time < 7 * DAY_MS) {
        weekday ??= new Intl.DateTimeFormat(undefined, { weekday: 'short' });
        return weekday.format(date);
    }
    const monthAndDay = `${twoDigits(date.getMonth() + 1)}/${twoDigits(date.getDate())}`;
    const year = date.getFullYear();
    return year === new Date(now).getFullYear() ? monthAndDay : `${monthAndDay}/${twoDigits(year % 100)}`;
}
