/*
 * Gives out the push service that a test has played through the hook, and rejects as long as there
 * is none.
 */
import { addTestHook } from '../testHooks';
import type { HuaweiPush } from './huaweiPush.types';

let played: HuaweiPush | null = null;

addTestHook('playHuaweiPush', (push: HuaweiPush | null) => {
    played = push;
});

export async function loadHuaweiPush(): Promise<HuaweiPush> {
    if (!played) throw new Error('not part of this build');
    return played;
}
