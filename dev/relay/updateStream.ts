import type { UpdateBody } from './accountContext';
import type { Faults } from './faults';
import { pause } from './pause';

interface Update {
    id: string;
    seq: number;
    createdAt: number;
    body: UpdateBody | { t: string };
}

/** An update is created shortly after its record was written, so it bears a later time than the record. */
const WRITING_MS = 3;

/** The numbered updates of one account, on their way to its sockets. */
export class UpdateStream {
    private seq = 0;
    /** An update that a fault switch holds back until the next one has overtaken it. */
    private overtaken: Update | undefined;

    constructor(
        private options: {
            faults: Faults;
            newId(): string;
            now(): number;
            send(update: Update): void;
        },
    ) {}

    backUp(): () => void {
        const { seq } = this;
        return () => {
            this.seq = seq;
        };
    }

    push(changed: { seq: number; updatedAt: number } | null, body: () => UpdateBody): void {
        const { newId, now } = this.options;
        this.seq += 1;
        const writtenAt = now();
        if (changed !== null) {
            changed.seq = this.seq;
            changed.updatedAt = writtenAt;
        }
        this.deliver({ id: newId(), seq: this.seq, createdAt: writtenAt + WRITING_MS, body: body() });
    }

    private deliver(update: Update): void {
        const { faults, send } = this.options;
        const fault = faults.take('updates', 'update', update.body.t);
        switch (fault?.change) {
            case 'missing':
                return;
            case 'delayed':
                void pause(fault.ms ?? 2000).then(() => send(update));
                return;
            case 'outOfOrder':
                this.release();
                this.overtaken = update;
                return;
            case 'unknownKind':
                send({ ...update, body: { t: 'from-the-future' } });
                break;
            case 'twice':
                send(update);
                break;
        }
        send(update);
        this.release();
    }

    private release(): void {
        const held = this.overtaken;
        this.overtaken = undefined;
        if (held !== undefined) {
            this.options.send(held);
        }
    }
}
