import type { RelayConnection } from '@/sync/relay/socket/relayConnection';
import type { Account } from '../relay/accountContext';
import type { Dice } from './dice';
import type { RelayAnswer, SimulatedRelay } from './simulatedRelay';
import type { VirtualTime } from './virtualTime';

type Listener = (...values: never[]) => void;

const LOST = 'Network request failed';
const HANDSHAKE_MS = 300;
/** The library's wait before its next attempt, with the handshake. */
const RETRY_MS = 1_300;

export interface Arrival {
    /** The name of the socket event, or the URL of the request. */
    source: string;
    /** What the phone sent, if this is the answer to a call on the socket. */
    payload?: string;
    text: string;
}

/** A call that waits for its answer, or for a connection that can carry it. */
interface Exchange {
    event: string;
    payload: string;
    isSent: boolean;
    resolve: (answer: unknown) => void;
    reject: (error: Error) => void;
}

/** One phone's network, on which everything may go wrong until `heal`. */
export class SimulatedNetwork {
    /** A factor for the likelihood of faults. With 0, nothing goes wrong by chance. */
    trouble = 1;
    isDown = false;
    /** Whether pushes arrive once and in order for as long as a connection lasts, as on a real socket. */
    isOrderly = false;
    /** The account to which calls on the socket go. Without an account they fail. */
    account: Account | null = null;
    /** How much later than usual pushes arrive, in milliseconds. */
    newsDelay = 0;
    /** Called with everything that reaches the phone, just before the app gets it. */
    onArrival: (arrival: Arrival) => void = () => {};
    /**
     * Called for each call that the relay has answered, even if the answer gets lost on its way back. `hasEnded` is
     * true if the app that made the call has ended since.
     */
    onCall: (event: string, payload: string, answer: object, hasEnded: boolean) => void = () => {};
    private run = 0;
    private refusesUntil = 0;
    private misplacesUntil = 0;
    private deafUntil = 0;
    private lastArrival = 0;
    private connection: SimulatedConnection | null = null;
    /** The pushes that a lost connection gets when it recovers. Null if it cannot recover. */
    private missed: [event: string, payload: string][] | null = null;

    constructor(
        private readonly relay: SimulatedRelay,
        private readonly time: VirtualTime,
        private readonly dice: Dice,
    ) {
        relay.lines.add((event, payload) => this.push(event, payload));
    }

    open = (): RelayConnection => new SimulatedConnection(this);

    /** For a while, the relay or a proxy before it answers every request with an error. */
    refuse(milliseconds: number): void {
        this.refusesUntil = this.time.now + milliseconds;
    }

    /** For a while, the relay says that no transcript exists, as it may while it is being set up anew. */
    misplace(milliseconds: number): void {
        this.misplacesUntil = this.time.now + milliseconds;
    }

    /** For a while, requests reach the relay, but no answer comes back and no connection opens. */
    goDeaf(milliseconds: number): void {
        this.deafUntil = this.time.now + milliseconds;
        this.cut({ mayRecover: false });
    }

    cut({ mayRecover }: { mayRecover: boolean }): void {
        const { connection } = this;
        if (!connection) return;
        this.missed = mayRecover ? connection.takeUndelivered() : null;
        this.connection = null;
        connection.lose();
    }

    /**
     * The line dies without a word. The phone takes it for a living one until the app asks, or the library has heard
     * nothing for too long.
     */
    die(): void {
        const { connection } = this;
        if (!connection) return;
        connection.isDead = true;
        setTimeout(() => connection.isDead && this.replace(connection), 20_000 + this.dice.below(25_000));
    }

    replace(connection: SimulatedConnection): void {
        if (this.connection === connection) this.cut({ mayRecover: this.dice.chance(0.5) });
    }

    /** The relay starts anew, so no earlier connection can recover. */
    restartRelay(): void {
        this.cut({ mayRecover: false });
        this.missed = null;
    }

    /** The phone has no network at all. */
    goDown(): void {
        this.isDown = true;
        this.cut({ mayRecover: this.dice.chance(0.5) });
    }

    comeBack(): void {
        this.isDown = false;
    }

    heal(): void {
        this.trouble = 0;
        this.isDown = false;
        this.refusesUntil = 0;
        this.deafUntil = 0;
    }

    connect(connection: SimulatedConnection): void {
        if (this.isDown || this.time.now < this.deafUntil) {
            connection.fail();
            return;
        }
        const { missed } = this;
        this.missed = null;
        this.connection = connection;
        connection.begin(missed !== null);
        for (const [event, payload] of missed ?? []) {
            if (this.isOrderly) this.push(event, payload);
            else connection.deliver(event, payload, this.delay());
        }
    }

    /** The app has ended. Its requests may still reach the relay, but nobody waits for the answers. */
    forgetRequests(): void {
        this.run++;
    }

    async fetch(url: string, init: RequestInit = {}): Promise<Response> {
        const { run } = this;
        const answer = await this.exchange(url, init, run).catch((error) => error);
        if (run !== this.run) return new Promise(() => {});
        if (answer instanceof Error) throw answer;
        return answer;
    }

    private async exchange(url: string, init: RequestInit, run: number): Promise<Response> {
        await this.wait(this.delay(), init.signal);
        if (this.isDown || this.happens(0.05)) throw new TypeError(LOST);
        if (this.time.now < this.refusesUntil) return response({ status: 503, text: 'Try again later' });
        if (this.time.now < this.misplacesUntil && url.includes('/v3/')) return response({ status: 404, text: '{}' });
        // Now and then a request reaches the relay twice.
        if (this.happens(0.03)) await this.relay.answer(url, init);
        const answer = await this.relay.answer(url, init);
        await this.wait(this.delay(), init.signal);
        if (this.isDown || this.time.now < this.deafUntil || this.happens(0.05)) throw new TypeError(LOST);
        if (run === this.run) this.onArrival({ source: url, text: answer.text });
        return response(answer);
    }

    /**
     * Returns null if the connection broke before the answer came. The relay may have carried out the call all the
     * same.
     */
    async call(event: string, payload: string): Promise<object | null> {
        const { connection, account, run } = this;
        if (!account) throw new Error('Nobody calls computers here');
        await this.wait(this.delay());
        if (connection?.isDead) return new Promise(() => {});
        if (this.connection !== connection && this.dice.chance(0.5)) return null;
        const answer = await this.relay.call(account, event, payload);
        this.onCall(event, payload, answer, run !== this.run);
        await this.wait(this.isOrderly ? this.delayInOrder() : this.delay());
        if (connection?.isDead) return new Promise(() => {});
        if (this.connection !== connection) return null;
        this.onArrival({ source: event, payload, text: JSON.stringify(answer) });
        return answer;
    }

    private happens(share: number): boolean {
        return this.dice.chance(share * this.trouble);
    }

    private delay(): number {
        return this.happens(0.05) ? this.dice.below(5_000) : 5 + this.dice.below(60);
    }

    private delayInOrder(): number {
        const delay = Math.max(this.delay() + this.newsDelay, this.lastArrival - this.time.now);
        this.lastArrival = this.time.now + delay;
        return delay;
    }

    private push(event: string, payload: string): void {
        const { connection } = this;
        if (!connection) {
            this.missed?.push([event, payload]);
            return;
        }
        const happens = (share: number) => !this.isOrderly && this.happens(share);
        if (happens(0.02)) return;
        // Pushes arrive in order, except for a few that are overtaken.
        connection.deliver(event, payload, happens(0.05) ? this.delay() : this.delayInOrder());
        if (happens(0.02)) connection.deliver(event, payload, this.delay());
    }

    private wait(milliseconds: number, signal?: AbortSignal | null): Promise<void> {
        return new Promise((resolve, reject) => {
            const abort = () => reject(new DOMException('Aborted', 'AbortError'));
            if (signal?.aborted) abort();
            signal?.addEventListener('abort', abort);
            setTimeout(resolve, milliseconds);
        });
    }
}

function response({ status, text, bytes }: RelayAnswer): Response {
    // A real `Response` reads its body in steps for which `VirtualTime` does not wait.
    const pieces = [bytes ?? Buffer.from(text)];
    const read = async () => ({ done: pieces.length === 0, value: pieces.pop() });
    const body = { getReader: () => ({ read, cancel: async () => {} }) };
    return { status, ok: status < 300, headers: new Headers(), body } as unknown as Response;
}

/** A socket that reconnects by itself, as the real one does. */
class SimulatedConnection implements RelayConnection {
    recovered = false;
    active = true;
    connected = false;
    isDead = false;
    /** What the app uses of the library's inside. */
    readonly io = { decoder: {}, engine: { close: () => this.network.replace(this) } };
    private readonly listeners = new Map<string, Listener[]>();
    private readonly anyListeners: ((event: string, payload: unknown) => void)[] = [];
    private readonly undelivered = new Set<{ event: string; payload: string }>();
    private readonly exchanges = new Set<Exchange>();
    private attempt: unknown;

    constructor(private readonly network: SimulatedNetwork) {
        this.connect();
    }

    on(event: string, listener: Listener): void {
        this.listeners.set(event, [...(this.listeners.get(event) ?? []), listener]);
    }

    onAny(listener: (event: string, payload: unknown) => void): void {
        this.anyListeners.push(listener);
    }

    emit(): void {}

    emitWithAck(event: string, payload: unknown): Promise<unknown> {
        return this.ask(event, payload);
    }

    timeout(milliseconds: number): Pick<RelayConnection, 'emitWithAck'> {
        return { emitWithAck: (event, payload) => this.ask(event, payload, milliseconds) };
    }

    connect(): void {
        this.active = true;
        this.connectAfter(HANDSHAKE_MS);
    }

    private connectAfter(milliseconds: number): void {
        clearTimeout(this.attempt as NodeJS.Timeout);
        this.attempt = setTimeout(() => {
            if (this.active && !this.connected) this.network.connect(this);
        }, milliseconds);
    }

    disconnect(): void {
        this.active = false;
        this.connected = false;
        this.undelivered.clear();
        this.dropExchanges();
    }

    begin(recovered: boolean): void {
        this.recovered = recovered;
        this.connected = true;
        this.isDead = false;
        this.tell('connect');
        for (const exchange of this.exchanges) if (!exchange.isSent) void this.send(exchange);
    }

    fail(): void {
        this.connectAfter(RETRY_MS);
        this.tell('connect_error', new Error(LOST));
    }

    lose(): void {
        this.connected = false;
        this.undelivered.clear();
        this.dropExchanges();
        this.connectAfter(RETRY_MS);
        this.tell('disconnect', 'transport close');
    }

    deliver(event: string, payload: string, delay: number): void {
        const parcel = { event, payload };
        this.undelivered.add(parcel);
        setTimeout(() => {
            if (this.isDead || !this.undelivered.delete(parcel)) return;
            this.network.onArrival({ source: event, text: payload });
            for (const listener of this.anyListeners) listener(event, JSON.parse(payload));
        }, delay);
    }

    takeUndelivered(): [string, string][] {
        return [...this.undelivered].map(({ event, payload }) => [event, payload]);
    }

    /** Without a connection the call waits for the next one. It fails after `patience` milliseconds, if given. */
    private ask(event: string, payload: unknown, patience?: number): Promise<unknown> {
        return new Promise((resolve, reject) => {
            const exchange = { event, payload: JSON.stringify(payload), isSent: false, resolve, reject };
            this.exchanges.add(exchange);
            if (patience) setTimeout(() => this.drop(exchange, 'operation has timed out'), patience);
            if (this.connected) void this.send(exchange);
        });
    }

    private async send(exchange: Exchange): Promise<void> {
        exchange.isSent = true;
        try {
            const answer = await this.network.call(exchange.event, exchange.payload);
            if (answer && this.exchanges.delete(exchange)) exchange.resolve(answer);
        } catch (error) {
            this.drop(exchange, (error as Error).message);
        }
    }

    private dropExchanges(): void {
        for (const exchange of this.exchanges) if (exchange.isSent) this.drop(exchange, 'socket has been disconnected');
    }

    private drop(exchange: Exchange, reason: string): void {
        if (this.exchanges.delete(exchange)) exchange.reject(new Error(reason));
    }

    private tell(event: string, ...values: unknown[]): void {
        for (const listener of this.listeners.get(event) ?? []) listener(...(values as never[]));
    }
}
