import { afterAll, expect, onTestFinished } from 'vitest';
import build from '@/constants/build.json';
import { type Local, type LocalOptions, startLocal } from '../../dev/startLocal';
import type { PhoneState } from './nativeSide';
import { type Phone, startPhone } from './phone';

export interface StagedPhone extends Phone {
    /** Opens a screen by its path, as a link does. */
    open(path: string): void;
    /**
     * Waits until each of these parts stands in some text on the screen, and fails if anything is wrong with the
     * screen.
     */
    shows(...parts: string[]): Promise<void>;
}

/** A relay and a computer, and phones that hold their account. Each phone ends with the test that started it. */
export async function openPhoneStage(options: LocalOptions = {}): Promise<{
    local: Local;
    startSignedIn(path?: string, given?: Pick<PhoneState, 'windowTop' | 'expoModules'>): Promise<StagedPhone>;
}> {
    const local = await startLocal({ testAccount: true, tempo: 0, ...options });
    afterAll(() => local.close());
    const startSignedIn = async (
        path?: string,
        given: Pick<PhoneState, 'windowTop' | 'expoModules'> = {},
    ): Promise<StagedPhone> => {
        const phone = await startPhone({
            relayUrl: local.relay.url,
            secrets: { auth_credentials: JSON.stringify(local.testAccount?.credentials) },
            link: path && `${build.scheme}://${path}`,
            ...given,
        });
        onTestFinished(phone.close);
        return {
            ...phone,
            open: (next) => phone.openLink(`${build.scheme}://${next}`),
            shows: async (...parts) => {
                const wanted = expect.arrayContaining(parts.map((part) => expect.stringContaining(part)));
                await expect.poll(() => [...phone.texts(), ...phone.crashes.map(String)]).toEqual(wanted);
                await phone.rest();
                expect(phone.faults()).toEqual([]);
            },
        };
    };
    return { local, startSignedIn };
}
