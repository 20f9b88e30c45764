import { z } from 'zod';
import type { Fault, FaultKind, RecordChanger, Sealed } from './relayTypes';

const at = z.string().min(1);
const times = z.int().positive().optional();
const common = { at, times };

/** What a person may post as a fault switch. */
export const faultSchema: z.ZodType<Fault> = z.discriminatedUnion('kind', [
    z.strictObject({ ...common, kind: z.literal('delay'), ms: z.int().nonnegative() }),
    z.strictObject({
        ...common,
        kind: z.literal('status'),
        status: z.union([z.int().min(200).max(599), z.enum(['refused', 'notJson'])]),
        text: z.string().optional(),
    }),
    z.strictObject({ ...common, kind: z.literal('lostAnswer') }),
    z.strictObject({ ...common, kind: z.literal('conflict') }),
    z.strictObject({ ...common, kind: z.literal('refusal'), result: z.string(), text: z.string().optional() }),
    z.strictObject({
        ...common,
        kind: z.literal('callAnswer'),
        answer: z.enum(['never', 'notOk', 'wrongKey', 'null', 'wrongShape']),
        text: z.string().optional(),
    }),
    z.strictObject({
        ...common,
        kind: z.literal('connection'),
        action: z.enum(['drop', 'dropAndRecover', 'dropWithoutRecovery', 'disconnect', 'silence', 'refuse']),
    }),
    z.strictObject({
        ...common,
        kind: z.literal('updates'),
        change: z.enum(['twice', 'outOfOrder', 'missing', 'delayed', 'unknownKind']),
        ms: z.int().nonnegative().optional(),
    }),
    z.strictObject({
        ...common,
        kind: z.literal('list'),
        change: z.union([z.literal('empty'), z.strictObject({ without: z.string() })]),
    }),
    z.strictObject({
        ...common,
        kind: z.literal('transfer'),
        change: z.union([
            z.enum(['putSecondPort', 'formPost', 'wrongRef']),
            z.strictObject({ size: z.int().nonnegative() }),
        ]),
    }),
]);

export type FaultOf<Kind extends FaultKind> = Extract<Fault, { kind: Kind }>;
type ConnectionFault = FaultOf<'connection'>;

export class Faults {
    /** Plays a connection fault on the open sockets and returns a function that ends it. Set by `SocketServer`. */
    playConnection: (action: ConnectionFault['action'], accountId: string) => () => void = () => () => {};

    private switches: { fault: Fault; left: number }[] = [];
    private undo = new Map<Fault, () => void>();
    private changers = new Set<RecordChanger>();

    /** Turns a switch on. Returns a function that turns it off. */
    set(fault: Fault): () => void {
        if (fault.kind === 'connection' && fault.action !== 'refuse') {
            const undo = this.playConnection(fault.action, fault.at);
            // Only silence lasts; the other actions are over at once.
            if (fault.action !== 'silence') {
                return () => {};
            }
            this.undo.set(fault, undo);
        }
        this.switches.push({ fault, left: fault.times ?? Number.POSITIVE_INFINITY });
        return () => this.turnOff(fault);
    }

    clear(): void {
        for (const { fault } of [...this.switches]) {
            this.turnOff(fault);
        }
    }

    list(): readonly Fault[] {
        return this.switches.map(({ fault, left }) => (Number.isFinite(left) ? { ...fault, times: left } : fault));
    }

    /**
     * Finds a switch of this kind for any of these names and counts down its `times`. Simulated computers call this
     * too, for the faults that they play themselves.
     */
    take<Kind extends FaultKind>(kind: Kind, ...names: string[]): FaultOf<Kind> | undefined {
        return this.takeFitting(kind, names, () => true);
    }

    /** Like `take`, for a caller that can play only some faults of this kind: `fits` says which. */
    takeFitting<Kind extends FaultKind>(
        kind: Kind,
        names: readonly string[],
        fits: (fault: FaultOf<Kind>) => boolean,
    ): FaultOf<Kind> | undefined {
        const found = this.switches.find(
            ({ fault }) =>
                fault.kind === kind && (fault.at === '*' || names.includes(fault.at)) && fits(fault as FaultOf<Kind>),
        );
        if (found === undefined) {
            return undefined;
        }
        found.left -= 1;
        if (found.left <= 0) {
            this.turnOff(found.fault);
        }
        return found.fault as FaultOf<Kind>;
    }

    /**
     * For a "conflict" the record must have changed, but the relay cannot encrypt a changed one. Whoever holds the key
     * registers a function here that does. If all of them return undefined, the old content gets a new version.
     */
    onConflict(change: RecordChanger): () => void {
        this.changers.add(change);
        return () => this.changers.delete(change);
    }

    /** If a "conflict" switch is on for one of these names, writes the record first, as another client would. */
    async playConflict(
        names: readonly string[],
        record: Parameters<RecordChanger>[0],
        write: (value: Sealed | null) => void,
    ): Promise<void> {
        if (this.take('conflict', ...names) === undefined) {
            return;
        }
        for (const change of this.changers) {
            const changed = await change(record);
            if (changed !== undefined) {
                write(changed);
                return;
            }
        }
        write(record.value);
    }

    private turnOff(fault: Fault): void {
        this.switches = this.switches.filter((entry) => entry.fault !== fault);
        this.undo.get(fault)?.();
        this.undo.delete(fault);
    }
}
