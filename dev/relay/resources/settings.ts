/*
 * Holds the account's sealed settings as one versioned record, and lets the app read and replace
 * them over HTTP. A write goes through `writeVersioned` and is pushed only if it succeeds; a stale
 * one is answered with the current record, so the app can merge and try again.
 */
import { z } from 'zod';
import type { AccountContext } from '../accountContext';
import { sealed, version } from '../http/fields';
import { accountRoute, type Route } from '../http/route';
import type { Sealed, WriteResult } from '../relayTypes';
import { writeVersioned } from '../versioned';

export class Settings {
    private record: { settings: Sealed | null; settingsVersion: number } = { settings: null, settingsVersion: 0 };

    constructor(private context: AccountContext) {}

    backUp(): () => void {
        // Cloned now and again on restore, so that writes after a restore leave the backup intact.
        const record = structuredClone(this.record);
        return () => {
            this.record = structuredClone(record);
        };
    }

    read(): { settings: Sealed | null; settingsVersion: number } {
        // A copy, so callers can't change the record past the version check.
        return { ...this.record };
    }

    /** Pushes "update-account". */
    write(settings: Sealed | null, expectedVersion?: number): WriteResult<Sealed | null> {
        const written = writeVersioned<'settings', Sealed | null>(this.record, 'settings', settings, expectedVersion);
        if (written.result === 'success') {
            this.context.push(null, () => ({
                t: 'update-account',
                id: this.context.accountId,
                settings: { value: settings, version: written.version },
            }));
        }
        return written;
    }
}

const path = '/v1/account/settings';

export const settingsRoutes: Route[] = [
    accountRoute({ method: 'GET', path, answer: ({ account }) => account.settings.read() }),
    accountRoute({
        method: 'POST',
        path,
        body: z.object({ settings: sealed, expectedVersion: version }),
        answer: async ({ account, body, faults, names }) => {
            // Must come before the real write. If a conflict is played, the callback writes
            // without an expected version and so wins, which leaves the app's `expectedVersion`
            // one behind.
            await faults.playConflict(
                names,
                { accountId: account.id, kind: 'settings', id: account.id, value: account.settings.read().settings },
                (value) => account.settings.write(value),
            );
            const written = account.settings.write(body.settings, body.expectedVersion);
            // A mismatch is a normal answer with `success: false`, not an HTTP error.
            return written.result === 'success'
                ? { success: true }
                : {
                      success: false,
                      error: written.result,
                      currentVersion: written.version,
                      currentSettings: written.value,
                  };
        },
    }),
];
