import { findDifferences } from './differences';
import { World } from './simulation';
import { onStage } from './stage';

const LONGEST_STRETCH = 15;

/**
 * In the middle of a course the relay is replaced by an older copy of itself, which lacks the last messages and goes on
 * from there. The app may be in the foreground or in the background at that moment. In the end each phone must show
 * what the relay has now.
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
                // What was written before is not checked: nobody can tell a message that the relay has lost from one
                // that never reached it.
                phone.written.length = 0;
            }
            await goOn();
            await world.calmDown();
            // The news that a turn has ended may be lost for good. Then the next sign of life says that the agent is at
            // rest.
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
