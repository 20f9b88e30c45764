import { findDifferences } from './differences';
import { World } from './simulation';
import { onStage } from './stage';

const LONGEST_STRETCH = 15;

/**
 * In the middle of a course the relay is replaced by a copy of itself that lacks the last messages, and goes on from
 * there. Some phones are in the hand then and some in a pocket. In the end each must show what the relay holds now.
 */
export function simulateRestoredRelay(seed: number): Promise<string[]> {
    return onStage(seed, async (encryption, dice, time) => {
        const world = new World(encryption, dice, time);
        const { phones, account, agents } = world;
        for (const { network } of phones) {
            network.trouble = 0;
            network.isOrderly = true;
        }
        const goOn = async () => {
            for (let step = dice.below(LONGEST_STRETCH); step > 0; step--) {
                const phone = dice.any(phones)!;
                const sessionId = dice.any(phone.sessionIds);
                const event = dice.weighted<() => unknown>([
                    [4, () => sessionId && phone.write(sessionId, 'text')],
                    [4, () => phone.look(sessionId ?? null)],
                    [2, () => sessionId && phone.sync.preloadSession(sessionId)],
                    [4, () => phone.setState(dice.chance(0.5) ? 'background' : 'active')],
                    [6, () => agents.work(dice.any(agents.sessionIds)!)],
                    [1, () => phone.network.cut({ mayRecover: dice.chance(0.5) })],
                    [1, () => phone.network.goDown()],
                    [2, () => phone.network.comeBack()],
                ]);
                void event();
                await time.pass(dice.below(dice.chance(0.2) ? 20_000 : 1_000));
            }
        };
        try {
            await world.begin();
            await goOn();
            const restore = account.sessions.backUp();
            await goOn();
            restore();
            for (const phone of phones) {
                phone.network.restartRelay();
                // What the relay has lost cannot be told from what never reached it.
                phone.written.length = 0;
            }
            await goOn();
            await world.calmDown();
            // The end of a turn may be lost for good. Then the next sign of life tells that the agent rests.
            for (const id of agents.sessionIds) agents.beat(id);
            await time.pass(10_000);
            const calm = await findDifferences(world, 'calm');
            await world.openSessions();
            return [...calm, ...(await findDifferences(world, 'opened'))];
        } finally {
            for (const { sync } of phones) sync.close();
        }
    });
}
