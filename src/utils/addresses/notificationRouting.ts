import { errorMessage } from '../errors/errorMessage';
import { fieldsOf } from '../values/fields';
import { breaksAddress } from './breaksAddress';

const SESSION_PATH = '/session/';

/** The address of a session's screen. */
type SessionRoute = `${typeof SESSION_PATH}${string}`;

export function getSessionRoute(sessionId: string): SessionRoute {
    return `${SESSION_PATH}${encodeURIComponent(sessionId)}`;
}

export function getSessionIdFromRoute(route: SessionRoute): string {
    return decode(route.slice(SESSION_PATH.length));
}

/** The screen that a tapped notification leads to. What it carries comes from outside and may be anything. */
export function getSessionRouteFromNotificationResponse(response: unknown): SessionRoute | null {
    const { notification } = fieldsOf(response);
    const { request } = fieldsOf(notification);
    const { content } = fieldsOf(request);
    return getSessionRouteFromNotificationData(fieldsOf(content).data);
}

/** The link comes first. The bare id is used only where the link leads to no session. */
export function getSessionRouteFromNotificationData(data: unknown): SessionRoute | null {
    const { url, sessionId } = fieldsOf(typeof data === 'string' ? parseJson(data) : data);
    const id = (typeof url === 'string' && findSessionId(url)) || (typeof sessionId === 'string' && sessionId.trim());
    return id && !breaksAddress(id) ? getSessionRoute(id) : null;
}

export function stringifyNotificationPayload(payload: unknown): string {
    try {
        return JSON.stringify(payload, null, 2);
    } catch (error) {
        return `[unserializable notification payload: ${errorMessage(error)}]`;
    }
}

/** Finds the session's id in a relative path, an absolute one or a whole link. */
function findSessionId(url: string): string {
    const found = /(?:^|\/)session\/([^/?#]+)/.exec(url.trim())?.[1];
    return found ? decode(found).trim() : '';
}

/** Returns a text with a stray "%" as it is, because such a text cannot be decoded. */
function decode(text: string): string {
    try {
        return decodeURIComponent(text);
    } catch {
        return text;
    }
}

function parseJson(text: string): unknown {
    try {
        return JSON.parse(text);
    } catch {
        return text;
    }
}
