import { encodeBase64 } from '@/encryption/base64';
import type { Encryption } from '@/encryption/encryption';
import { sodium } from '@/platform/sodium';
import type { Dice } from './dice';
import { findDifferences } from './differences';
import { SimulatedAgents } from './simulatedAgents';
import { SimulatedNetwork } from './simulatedNetwork';
import { SimulatedPhone } from './simulatedPhone';
import { SimulatedRelay } from './simulatedRelay';
import { ACCOUNT_SECRET, onStage } from './stage';
import type { VirtualTime } from './virtualTime';
import { watchPhone } from './watchPhone';

const STEPS = 25;

/**
 * Two phones and a computer share an account for a few minutes, over networks on which everything goes wrong. When the
 * networks are well again, all must hold the same. Gives back what they do not agree on.
 */
export function simulate(seed: number): Promise<string[]> {
    return onStage(seed, async (encryption, dice, time) => {
        const world = new World(encryption, dice, time);
        try {
            await world.begin();
            for (let step = 0; step < STEPS; step++) {
                world.happen();
                await time.pass(dice.below(dice.chance(0.2) ? 20_000 : 1_000));
            }
            await world.settle();
            return [...new Set(world.complaints), ...(await findDifferences(world))];
        } finally {
            for (const { sync } of world.phones) sync.close();
        }
    });
}

export class World {
    readonly phones: SimulatedPhone[];
    readonly agents: SimulatedAgents;
    readonly account;
    /** What was wrong for a moment. */
    readonly complaints: string[] = [];

    constructor(
        readonly encryption: Encryption,
        private readonly dice: Dice,
        private readonly time: VirtualTime,
    ) {
        const relay = new SimulatedRelay(() => time.now);
        const publicKey = encodeBase64(sodium.signKeyPairFromSeed(ACCOUNT_SECRET).publicKey);
        const secret = encodeBase64(ACCOUNT_SECRET, 'base64url');
        this.account = relay.accounts.open(publicKey);
        this.agents = new SimulatedAgents(this.account, encryption, dice);
        const ownSettings = { Ada: 'lastUsedAgent', Bo: 'lastUsedModelMode' } as const;
        this.phones = Object.entries(ownSettings).map(([name, setting]) => {
            const credentials = { token: relay.signIn(publicKey, name), secret };
            const network = new SimulatedNetwork(relay, time, dice);
            return new SimulatedPhone(name, [setting], credentials, network, (phone) =>
                watchPhone(phone, (what) => this.complaints.push(`${name}: ${what}`)),
            );
        });
        globalThis.fetch = ((url: string, init: RequestInit) => {
            const authorization = new Headers(init.headers).get('Authorization');
            const phone = this.phones.find(({ token }) => authorization === `Bearer ${token}`);
            return (phone ?? this.phones[0]!).network.fetch(url, init);
        }) as typeof fetch;
    }

    async begin(): Promise<void> {
        await this.agents.startSession();
        await this.agents.startSession();
        for (const phone of this.phones) await phone.begin();
        await this.time.pass(3_000);
    }

    happen(): void {
        const { agents, dice } = this;
        const phone = dice.any(this.phones)!;
        const session = dice.any(agents.sessionIds);
        const known = dice.any(phone.sessionIds);
        const event = dice.weighted<() => unknown>([
            [6, () => known && phone.write(known)],
            [4, () => phone.look(known ?? null)],
            [1, () => phone.look(null)],
            [2, () => known && phone.sync.preloadSession(known)],
            [3, () => this.changeSetting(phone)],
            [2, () => phone.setState(dice.chance(0.5) ? 'background' : 'active')],
            [4, () => session && agents.work(session)],
            [2, () => session && agents.rename(session)],
            [1, () => agents.startSession()],
            [0.5, () => session && this.account.sessions.remove(session)],
            [1, () => phone.restart()],
            [2, () => phone.network.cut({ mayRecover: dice.chance(0.5) })],
            [1, () => phone.network.goDown()],
            [2, () => phone.network.comeBack()],
            [1, () => phone.network.refuse(dice.below(20_000))],
        ]);
        void event();
    }

    /** The networks are well, somebody looks at every session, and everything has the time that it needs. */
    async settle(): Promise<void> {
        for (const phone of this.phones) {
            phone.network.heal();
            phone.setState('active');
        }
        await this.time.pass(90_000);
        for (const phone of this.phones) phone.network.cut({ mayRecover: false });
        await this.time.pass(20_000);
        for (const id of this.agents.sessionIds) this.agents.beat(id);
        for (const phone of this.phones) {
            // Settings come with their pushes, and with the next change where such a push was lost.
            phone.choose({ diffStyle: 'split' });
            await this.time.pass(10_000);
        }
        for (const phone of this.phones) {
            for (const id of phone.sessionIds) {
                phone.look(id);
                await this.time.pass(3_000);
                for (let more = true; more; ) {
                    const loading = phone.sync.loadOlderMessages(id);
                    await this.time.pass(1_000);
                    more = await loading;
                }
            }
        }
        await this.time.pass(10_000);
    }

    /** Some things only one of them changes, and one thing both. */
    private changeSetting(phone: SimulatedPhone): void {
        const value = `${phone.name}-${this.dice.id()}`;
        phone.choose({ [this.dice.any([...phone.ownSettings, 'avatarStyle'])!]: value });
    }
}
