/*
 * Wraps payloads of many shapes as a tapped notification and compares the route that comes out, or
 * null where no usable id is found. The table covers links, bare ids, JSON text and malformed
 * data, and the last test sends an id to a route and back.
 */
import { expect, it } from 'vitest';
import { getSessionIdFromRoute, getSessionRouteFromNotificationResponse } from './notificationRouting';

const tapped = (data: unknown) => ({ notification: { request: { content: { data } } } });

// An id from a link is decoded first and then encoded. "50%" cannot be decoded, stays as it is and
// becomes "50%25"; "a%20b" turns into "a b" and back.
it.each([
    ['a relative path', { url: 'session/abc' }, '/session/abc'],
    ['a whole link', { url: 'https://app.example/x/session/a%20b?from=push#end' }, '/session/a%20b'],
    ['a longer path', { url: ' /session/abc/info ' }, '/session/abc'],
    ['a link elsewhere, and an id', { url: '/settings', sessionId: ' s1 ' }, '/session/s1'],
    ['another word that ends so', { url: '/supersession/abc' }, null],
    ['a link without an id', { url: '/session/?x', sessionId: 's1' }, '/session/s1'],
    ['a stray percent sign', { url: 'session/50%' }, '/session/50%25'],
    ['an id that is a path', { sessionId: '../settings?x' }, '/session/..%2Fsettings%3Fx'],
    ['a record as JSON', '{"sessionId":"s2"}', '/session/s2'],
    ['an id that no session has', { sessionId: '😀' }, null],
    ['text', 'session/abc', null],
    ['a list', [{ sessionId: 's1' }], null],
    ['blanks', { url: ' ', sessionId: '  ' }, null],
    ['nothing', undefined, null],
])('finds the session in %s', (_, data, route) => {
    expect(getSessionRouteFromNotificationResponse(tapped(data))).toBe(route);
});

it('gives the id back as it was', () => {
    const route = getSessionRouteFromNotificationResponse(tapped({ sessionId: 'ä/b c%' }));
    // The slash must be encoded, or the id would spread over two path segments. A null route would
    // fail the comparison here.
    expect(route && getSessionIdFromRoute(route)).toBe('ä/b c%');
    expect(getSessionRouteFromNotificationResponse({ notification: [] })).toBeNull();
});
