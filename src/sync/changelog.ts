import changelog from '@/constants/changelog.json';
import { accountStore } from '@/platform/storage/keyValueStore';

const LAST_VIEWED_TITLE = 'changelog-last-viewed-title';
/** Written by earlier versions of the app. If the key exists, the app was updated and is no fresh install. */
const LAST_VIEWED_VERSION = 'changelog-last-viewed-version';

export interface ChangelogEntry {
    /** Each title is unique, and also serves as the entry's key. */
    title: string;
    summary: string;
    markdown: string;
    titleImage?: string;
}

/** The changelog is part of the app's bundle, so it is always available. */
export function getChangelogData(): { entries: ChangelogEntry[]; latestTitle: string } {
    return changelog;
}

/** Newest first. */
export function getChangelogEntries(): ChangelogEntry[] {
    return getChangelogData().entries;
}

/** Empty when there is no entry. */
export function getLatestTitle(): string {
    return getChangelogData().latestTitle;
}

/** Empty when nothing was seen. */
export function getLastViewedTitle(): string {
    return accountStore.getString(LAST_VIEWED_TITLE) ?? '';
}

export function setLastViewedTitle(title: string): void {
    accountStore.set(LAST_VIEWED_TITLE, title);
}

/** Whether there is news to announce. On a fresh install there is none: the entries that it came with count as seen. */
export function checkForNews(latestTitle = getLatestTitle()): boolean {
    if (latestTitle === '') return false;
    const seen = getLastViewedTitle();
    if (seen !== '') return seen !== latestTitle;
    if (accountStore.getAllKeys().includes(LAST_VIEWED_VERSION)) return true;
    setLastViewedTitle(latestTitle);
    return false;
}
