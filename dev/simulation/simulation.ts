import { encodeBase64 } from '@/encryption/base64';
import type { Encryption } from '@/encryption/encryption';
import { sodium } from '@/platform/cryptography/sodium';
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
 * The app gives up a message that the relay keeps refusing. Setups are so far apart that each message gets another
 * answer between two of them.
 */
const BETWEEN_SETUPS_MS = 60_000;

/**
 * Two phones and a computer share an account for a few minutes, over networks on which everything goes wrong. Once the
 * networks work again, all must have the same data. Returns the differences.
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
            if (dice.chance(0.3)) await world.missLastTurn();
            await world.calmDown();
            const calm = await findDifferences(world, 'calm');
            await world.openSessions();
            const opened = await findDifferences(world, 'opened');
            await world.readHistory();
            const read = await findDifferences(world, 'read');
            await world.leaveTwice();
            return [
                ...new Set(world.complaints),
                ...calm,
                ...opened,
                ...read,
                ...(await findDifferences(world, 'opened')),
            ];
        } finally {
            for (const { sync } of world.phones) sync.close();
        }
    });
}

/** More pages than the app loads by itself. */
const PAGES_BETWEEN = 8;

export class World {
    readonly phones: SimulatedPhone[];
    readonly agents: SimulatedAgents;
    readonly account;
    /** What a phone showed wrongly, even if only for a moment. */
    readonly complaints: string[] = [];
    private readonly opened = new Map<string, Promise<unknown>>();
    private readonly pageSize: number;
    private lastSetupAt = 0;
    private isCalm = false;

    constructor(
        readonly encryption: Encryption,
        private readonly dice: Dice,
        private readonly time: VirtualTime,
    ) {
        const relay = new SimulatedRelay(() => time.now);
        this.pageSize = dice.any([6, 10, 100])!;
        relay.pageSize = this.pageSize;
        const publicKey = encodeBase64(sodium.signKeyPairFromSeed(ACCOUNT_SECRET).publicKey);
        const secret = encodeBase64(ACCOUNT_SECRET, 'base64url');
        this.account = relay.accounts.open(publicKey);
        this.agents = new SimulatedAgents(this.account, encryption, dice);
        const ownSettings = { Ada: 'lastUsedAgent', Bo: 'lastUsedModelMode' } as const;
        this.phones = Object.entries(ownSettings).map(([name, setting]) => {
            const credentials = { token: relay.signIn(publicKey, name), secret };
            const network = new SimulatedNetwork(relay, time, dice);
            network.isOrderly = dice.chance(0.5);
            // Where pushes get lost, no answer to a call may tell the phone that it has heard all.
            if (network.isOrderly) network.account = this.account;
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
            [5, () => known && phone.write(known, 'text')],
            [2, () => known && phone.write(known, dice.chance(0.5) ? 'picture' : 'both')],
            [1, () => known && this.writeInVain(phone, known)],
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
            [1, () => phone.network.die()],
            [1, () => phone.network.goDown()],
            [2, () => phone.network.comeBack()],
            [1, () => phone.network.refuse(dice.below(20_000))],
            [1, () => phone.network.goDeaf(dice.below(60_000))],
            [2, () => this.setUpRelay()],
        ]);
        void event();
    }

    /**
     * An agent finishes its work while the phone that shows its session is offline, and no later push tells the phone.
     */
    async missLastTurn(): Promise<void> {
        const phone = this.dice.any(this.phones)!;
        const sessionId = this.dice.any(phone.sessionIds);
        if (!sessionId) return;
        phone.look(sessionId);
        await this.time.pass(10_000);
        phone.network.goDown();
        void this.agents.work(sessionId);
        await this.time.pass(20_000);
    }

    /**
     * The app ends twice, each time just after its user has sent a message. The relay has the first message, but so far
     * back in the transcript that the app has to search for it, and the second end interrupts that search.
     */
    async leaveTwice(): Promise<void> {
        const { account, agents, time, pageSize } = this;
        // Filling so many large pages would take too long.
        if (pageSize > 6) return;
        const phone = this.dice.any(this.phones)!;
        const sessionId = this.dice.any(phone.sessionIds);
        if (!sessionId) return;
        phone.network.goDeaf(2_000);
        await phone.write(sessionId, 'text');
        await time.pass(1_000);
        phone.network.goDown();
        await phone.restart();
        const count = account.sessions.messages(sessionId).length;
        while (account.sessions.messages(sessionId).length < count + PAGES_BETWEEN * pageSize) {
            void agents.work(sessionId);
            await time.pass(20_000);
        }
        phone.network.comeBack();
        phone.look(sessionId);
        while (!phone.storage.getState().sessionMessages[sessionId]?.isLoaded) await time.pass(5);
        phone.network.refuse(5_000);
        await phone.write(sessionId, 'text');
        await phone.restart();
        await time.pass(10_000);
        await this.openSessions();
    }

    /** All networks work again, and everything gets the time that it needs. */
    async calmDown(): Promise<void> {
        this.isCalm = true;
        for (const phone of this.phones) {
            phone.network.heal();
            phone.setState('active');
        }
        await this.time.pass(150_000);
    }

    /**
     * Gives the phones every chance to learn what they have missed: new connections, signs of life, and a look at each
     * session.
     */
    async openSessions(): Promise<void> {
        for (const phone of this.phones) phone.network.cut({ mayRecover: false });
        await this.time.pass(20_000);
        for (const id of this.agents.sessionIds) this.agents.beat(id);
        for (const phone of this.phones) {
            // If the push of a changed setting was lost, the phone gets the setting when it next writes one itself.
            phone.choose({ diffStyle: 'split' });
            await this.time.pass(10_000);
        }
        for (const phone of this.phones) {
            for (const id of phone.sessionIds) {
                phone.look(id);
                await this.time.pass(10_000);
            }
        }
    }

    async readHistory(): Promise<void> {
        for (const phone of this.phones) {
            for (const id of phone.sessionIds) {
                for (let more = true; more; ) {
                    const loading = phone.sync.loadOlderMessages(id);
                    await this.time.pass(1_000);
                    more = await loading;
                }
            }
        }
    }

    /** Decrypts a record of the relay. The result is kept, because each record is compared several times. */
    open(sealed: string): Promise<unknown> {
        if (!this.opened.has(sealed)) this.opened.set(sealed, this.encryption.decryptRaw(sealed));
        return this.opened.get(sealed)!;
    }

    /**
     * Somebody sends a message and puts the phone away, just as its network fails. In some cases the system then ends
     * the app.
     */
    private async writeInVain(phone: SimulatedPhone, sessionId: string): Promise<void> {
        const { dice } = this;
        await phone.write(sessionId, dice.chance(0.3) ? 'picture' : 'text');
        if (this.isCalm) return;
        if (dice.chance(0.5)) phone.network.goDeaf(40_000);
        else phone.network.refuse(40_000);
        phone.setState('background');
        if (dice.chance(0.5)) return;
        await new Promise((resolve) => setTimeout(resolve, dice.below(40_000)));
        if (!this.isCalm) await phone.restart();
    }

    private setUpRelay(): void {
        if (this.time.now - this.lastSetupAt < BETWEEN_SETUPS_MS) return;
        this.lastSetupAt = this.time.now;
        for (const { network } of this.phones) network.misplace(this.dice.below(10_000));
    }

    /** Each phone has settings that only it changes. Both change `avatarStyle`. */
    private changeSetting(phone: SimulatedPhone): void {
        const value = `${phone.name}-${this.dice.id()}`;
        phone.choose({ [this.dice.any([...phone.ownSettings, 'avatarStyle'])!]: value });
    }
}
