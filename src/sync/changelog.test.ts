/*
 * Checks when news is announced, running the real changelog functions against a store that is
 * emptied before each test, so that a test which writes nothing first begins as a fresh install.
 */
import { beforeEach, expect, it } from 'vitest';
import { accountStore } from '@/platform/storage/keyValueStore';
import { checkForNews, getLastViewedTitle, getLatestTitle, setLastViewedTitle } from './changelog';

beforeEach(() => accountStore.clearAll());

it('a fresh install announces nothing, and the next version its news', () => {
    expect([checkForNews('June 1'), getLastViewedTitle()]).toEqual([false, 'June 1']);
    expect([checkForNews('July 1'), getLastViewedTitle()]).toEqual([true, 'June 1']);
    setLastViewedTitle('July 1');
    expect([checkForNews('July 1'), checkForNews('')]).toEqual([false, false]);
});

it('an app from the time before titles has news until they are read', () => {
    // Only the existence of this key counts; its value 7 is not read.
    accountStore.set('changelog-last-viewed-version', 7);
    expect([checkForNews(), getLastViewedTitle()]).toEqual([true, '']);
    setLastViewedTitle(getLatestTitle());
    expect(checkForNews()).toBe(false);
});
