import { afterAll } from 'vitest';
import { type Local, type LocalOptions, startLocal } from '../../../dev/startLocal';
import { openPhone, type Phone, type PhoneOptions } from './phone';
import { type ServedApp, serveApp } from './serveApp';

/** What a flow plays on. Everything is closed after the last test of the file that opened the stage. */
export interface Stage {
    local: Local;
    app: ServedApp;
    /** Opens another phone, which holds the test account from an earlier start. */
    openSignedIn(path?: string, options?: PhoneOptions): Promise<Phone>;
}

/** A relay, a computer that belongs to the test account, and the app that knows this relay. */
export async function openStage(options: LocalOptions = {}): Promise<Stage> {
    const local = await startLocal({ testAccount: true, tempo: 0, ...options });
    afterAll(() => local.close());
    const app = await serveApp(local.relay.url);
    afterAll(() => app.close());
    return {
        local,
        app,
        openSignedIn: (path = '/', phone = {}) =>
            openPhone(app.url + path, { credentials: local.testAccount?.credentials, ...phone }),
    };
}

/** Serves the app with a relay that never answers. */
export async function openAppAlone(): Promise<ServedApp> {
    const app = await serveApp('http://127.0.0.1:9');
    afterAll(() => app.close());
    return app;
}
