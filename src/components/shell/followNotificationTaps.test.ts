/*
 * Runs followNotificationTaps against a phone kept in memory, then checks which sessions were
 * opened and whether the stored response was cleared. Each test gets a new phone, list and console
 * spies, so nothing carries over.
 */
import { afterEach, beforeEach, expect, it, type MockInstance, vi } from 'vitest';
import type { NotificationTaps } from '@/platform/notifications/notifications.types';
import { followNotificationTaps } from './followNotificationTaps';

let phone: NotificationTaps & { last: unknown; tap(response: unknown): void };
let opened: string[];
let failures: MockInstance;

beforeEach(() => {
    const listeners = new Set<(response: unknown) => void>();
    phone = {
        last: null,
        defaultAction: 'default',
        // The response is stored before the listeners hear of it, so a listener that clears it has
        // something to clear.
        tap: (response) => {
            phone.last = response;
            for (const listener of listeners) listener(response);
        },
        subscribe: (listener) => {
            listeners.add(listener);
            return () => listeners.delete(listener);
        },
        readLast: async () => phone.last,
        clearLast: async () => {
            phone.last = null;
        },
    };
    opened = [];
    vi.spyOn(console, 'log').mockImplementation(() => {});
    failures = vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => void vi.restoreAllMocks());

/**
 * The identifier follows from the session id, so two calls for the same session make separate
 * objects that still count as one notification.
 */
const response = (sessionId: string, actionIdentifier = 'default', identifier = `about ${sessionId}`) => ({
    notification: { request: { identifier, content: { data: { sessionId } } } },
    actionIdentifier,
});
/**
 * A timer fires only after the promise steps already queued, so the reading and clearing are done
 * by then.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve));
const follow = () => followNotificationTaps(phone, (id) => opened.push(id));

// The tap is handled first, because the launch response is still being awaited. That one then
// arrives as the duplicate.
it('opens a session once, though the tap that launched the app is told twice', async () => {
    phone.last = response('a/b');
    follow();
    phone.tap(response('a/b'));
    await settle();
    phone.tap(response('c'));
    await settle();
    expect(opened).toEqual(['a/b', 'c']);
    expect(phone.last).toBeNull();
});

it('a button of the notification opens nothing, and the next start does not meet it again', async () => {
    phone.last = response('a', 'mute');
    follow();
    await settle();
    expect([opened, phone.last]).toEqual([[], null]);
});

// Stopping happens before the launch response is delivered, so this covers both the pending read
// and a later tap.
it('whoever has stopped listening opens nothing', async () => {
    phone.last = response('a');
    follow()();
    phone.tap(response('b'));
    await settle();
    expect(opened).toEqual([]);
});

it('a tap whose session cannot be opened is not tried at each start', async () => {
    phone.last = response('a');
    followNotificationTaps(phone, () => {
        throw new Error('no screen');
    });
    await settle();
    expect(phone.last).toBeNull();
    expect(failures).toHaveBeenCalledWith('Failed to read last notification response:', expect.any(Error));
});
