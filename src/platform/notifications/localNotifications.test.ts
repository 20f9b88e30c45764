/*
 * Checks that one call of `cancel` takes back a notification in either state. The mocked library
 * sorts each scheduled name into one of two sets, and each of its two removal calls touches only
 * its own set. So the test passes only if the phone's code makes both calls for a name.
 */
import { expect, it, vi } from 'vitest';

/** Plays the phone, which tells a notification that waits from one that shows. */
const phone = vi.hoisted(() => ({ waiting: new Set<string>(), shown: new Set<string>() }));

vi.mock('expo-notifications', () => ({
    SchedulableTriggerInputTypes: {},
    scheduleNotificationAsync: async ({ identifier, trigger }: { identifier: string; trigger: object }) => {
        // A trigger with `seconds` waits. One that holds only a channel counts as shown at once.
        ('seconds' in trigger ? phone.waiting : phone.shown).add(identifier);
        return identifier;
    },
    cancelScheduledNotificationAsync: async (identifier: string) => phone.waiting.delete(identifier),
    dismissNotificationAsync: async (identifier: string) => phone.shown.delete(identifier),
}));

it('takes back a notification that waits, and one that shows already', async () => {
    // With ".ts" it is the phone's file. Otherwise tests get the browser's.
    const { localNotifications } = await import('./localNotifications.ts');
    const words = { title: 'Not sent', body: 'Sorry' };
    await localNotifications.schedule({ ...words, name: 'waits', afterSeconds: 30 });
    await localNotifications.schedule({ ...words, name: 'shows' });
    expect([[...phone.waiting], [...phone.shown]]).toEqual([['waits'], ['shows']]);
    for (const name of ['waits', 'shows']) await localNotifications.cancel(name);
    expect(phone.waiting.size + phone.shown.size).toBe(0);
});
