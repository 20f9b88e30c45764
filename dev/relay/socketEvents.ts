/*
 * Defines the calls that an app can make over its socket and turns each into an outcome for the
 * socket server. `answerEvent` is the way in: it validates the payload, lets the fault switches
 * interfere, runs the event's `answer` and converts thrown errors into refusals. The events work
 * on the account's sessions, machines and registered call handlers, and tell the account's
 * listeners after a successful metadata write. The state kept here is the set of handlers that are
 * cut off for a while, which all relays in the process share.
 */
import { z } from 'zod';
import type { Account } from './accountContext';
import type { Faults } from './faults';
import { id, sealed, version } from './http/fields';
import { found, Refusal } from './http/route';
import { pause } from './pause';
import type { CallHandler, Sealed, WriteResult } from './relayTypes';
import type { Machines } from './resources/machines';
import type { Sessions } from './resources/sessions';

/** As in Socket.IO, unless somebody has raised its limit. */
export const MOST_EVENT_BYTES = 1024 * 1024;

/** What the app gets: an answer, no answer at all, or a connection that breaks. */
export type Outcome = object | 'silence' | 'drop';

interface EventCall<Payload> {
    account: Account;
    faults: Faults;
    payload: Payload;
    /**
     * The event's own name comes first, followed by what its `names` function adds.
     */
    names: string[];
    mostEventBytes: number;
}

interface SocketEvent<Payload = unknown> {
    name: string;
    payload: z.ZodType<Payload>;
    /** More names by which a fault switch can refer to this call. */
    names?(payload: Payload): string[];
    /** Builds the answer to a call that is refused or fails. */
    refused(result: string, text?: string): object;
    /**
     * May throw: `answerEvent` turns the error into the answer that `refused` builds.
     */
    answer(call: EventCall<Payload>): Promise<Outcome>;
}

/** Computers that have sent too much at once. They answer by a function call, so they have no socket to be closed. */
const cutOff = new Set<CallHandler>();
const RECONNECT_MS = 1_000;

/**
 * Lets TypeScript infer the payload type from the schema, so each `answer` is checked against it,
 * before the type is widened for the common list.
 */
const event = <Payload>(definition: SocketEvent<Payload>) => definition as SocketEvent;

const refusedWrite = (result: string, message?: string) => ({ result, message });

interface MetadataWrite {
    kind: 'sessionMetadata' | 'machineMetadata';
    id: string;
    metadata: Sealed;
    expectedVersion: number;
}

/** Sessions and machines are written alike; only their answers differ. */
async function writeMetadata(
    { account, faults, names }: EventCall<unknown>,
    records: Pick<Sessions | Machines, 'get' | 'writeMetadata'>,
    { kind, id, metadata, expectedVersion }: MetadataWrite,
): Promise<WriteResult<Sealed>> {
    // Looked up before any fault is played, so an unknown id is refused without using up a
    // conflict.
    const { metadata: value } = found(records.get(id), 'Record not found');
    // Lets a fault switch write in between, as another client would. That write passes no expected
    // version; if it raises 3 to 4, the caller's write below, which expects 3, meets a mismatch.
    await faults.playConflict(names, { accountId: account.id, kind, id, value }, (changed) => {
        if (changed !== null) {
            records.writeMetadata(id, changed);
        }
    });
    return records.writeMetadata(id, metadata, expectedVersion);
}

export const socketEvents: SocketEvent[] = [
    event({
        name: 'rpc-call',
        payload: z.object({ method: z.string().regex(/^.+:[^:]+$/), params: sealed }),
        // For `s1:bash` these are `s1:bash` and `bash`, so a fault can aim at one session's
        // command or at the command in any session.
        names: ({ method }) => [method, method.slice(method.lastIndexOf(':') + 1)],
        refused: (result, text) => ({ ok: false, error: text ?? result }),
        answer: async ({ account, faults, payload, names, mostEventBytes }) => {
            // Asks only for the two kinds of answer that can be played here, before the handler
            // runs. With either, the computer never sees the call.
            const fault = faults.takeFitting(
                'callAnswer',
                names,
                ({ answer }) => answer === 'never' || answer === 'notOk',
            );
            if (fault !== undefined) {
                return fault.answer === 'never' ? 'silence' : { ok: false, error: fault.text };
            }
            // The last colon separates id and name, so `a:b:bash` gives `a:b` and `bash`. The
            // schema guarantees that there is one, with text on both sides.
            const colon = payload.method.lastIndexOf(':');
            const handler = account.context.calls.get(payload.method.slice(0, colon));
            if (handler === undefined || cutOff.has(handler)) {
                return { ok: false, error: 'The computer is not connected' };
            }
            const answer = await handler(payload.method.slice(colon + 1), payload.params);
            // Failed answers pass whatever their length; only a successful result is measured.
            if (!answer.ok || answer.result.length <= mostEventBytes) {
                return answer;
            }
            // The answer is thrown away and the handler counts as missing until the timer ends.
            // `unref` keeps that timer from holding the process open.
            cutOff.add(handler);
            setTimeout(() => cutOff.delete(handler), RECONNECT_MS).unref();
            return { ok: false, error: 'The computer has lost its connection' };
        },
    }),
    event({
        name: 'update-metadata',
        payload: z.object({ sid: id, metadata: sealed, expectedVersion: version }),
        refused: refusedWrite,
        answer: async (call) => {
            const { sessions } = call.account;
            const { sid, ...write } = call.payload;
            const written = await writeMetadata(call, sessions, { kind: 'sessionMetadata', id: sid, ...write });
            if (written.result === 'version-mismatch') {
                return { result: written.result, version: written.version, metadata: written.value };
            }
            // The record must exist here, as `writeMetadata` throws for an unknown id.
            call.account.context.tell('sessionMetadataWritten', sessions.get(sid)!);
            // No version here: also the phone that wrote learns the new one from the update.
            return { result: written.result };
        },
    }),
    event({
        name: 'machine-update-metadata',
        payload: z.object({ machineId: id, metadata: sealed, expectedVersion: version }),
        refused: refusedWrite,
        answer: async (call) => {
            const { machines } = call.account;
            const { machineId, ...write } = call.payload;
            const { result } = await writeMetadata(call, machines, {
                kind: 'machineMetadata',
                id: machineId,
                ...write,
            });
            // Read after the write, so one answer serves both cases: the new version and value
            // after a success, the stored ones after a mismatch.
            const machine = machines.get(machineId)!;
            if (result === 'success') {
                call.account.context.tell('machineMetadataWritten', machine);
            }
            return { result, version: machine.metadataVersion, metadata: machine.metadata };
        },
    }),
];

/** The app waits for most answers without a time-out, so every call is answered unless a fault switch prevents it. */
export async function answerEvent(
    { name, payload, names, refused, answer }: SocketEvent,
    given: Omit<EventCall<unknown>, 'names'> & { log(line: string): void },
): Promise<Outcome> {
    const { faults, log } = given;
    // A malformed call returns before any fault is taken. `TestSocket.kinds` relies on a quick
    // answer of this sort when it sends an empty `rpc-call`.
    const parsed = payload.safeParse(given.payload);
    if (!parsed.success) {
        return refused('error', 'Malformed request');
    }
    const allNames = [name, ...(names?.(parsed.data) ?? [])];
    // A refusal replaces the call altogether, so nothing is written.
    const refusal = faults.take('refusal', ...allNames);
    let outcome: Outcome;
    try {
        outcome = refusal
            ? refused(refusal.result, refusal.text)
            : await answer({ ...given, payload: parsed.data, names: allNames });
    } catch (error) {
        outcome = refused('error', error instanceof Error ? error.message : undefined);
        // A `Refusal` is an ordinary answer. Other errors are unexpected and are logged with their
        // stack as well.
        if (!(error instanceof Refusal)) {
            log(`${name} failed: ${error instanceof Error ? error.stack : error}`);
        }
    }
    // The delay comes after the work: a write is already stored, and its update sent, while the
    // caller still waits.
    const delay = faults.take('delay', ...allNames);
    if (delay !== undefined) {
        await pause(delay.ms);
    }
    // Here too the work is done. The app loses its connection and cannot tell whether its write
    // succeeded.
    return faults.take('lostAnswer', ...allNames) === undefined ? outcome : 'drop';
}
