/*
 * Turns an agent event into the line to show for it. A `message` event brings its own words, the
 * others are translated, and an unknown type gets a general line.
 */
import type { AgentEvent } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';

/**
 * A time such as 1e20 seconds is beyond the range of dates and gives the fallback.
 */
function timeOfDay(seconds: number): string {
    try {
        // Throws if there is no such time. A date's own method would return "Invalid Date".
        return new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' }).format(seconds * 1000);
    } catch {
        return t('message.unknownTime');
    }
}

export function agentEventText(event: AgentEvent): string {
    switch (event.type) {
        case 'switch':
            return t('message.switchedToMode', { mode: event.mode });
        case 'message':
            return event.message;
        case 'limit-reached':
            return t('message.usageLimitUntil', { time: timeOfDay(event.endsAt) });
        default:
            return t('message.unknownEvent');
    }
}
