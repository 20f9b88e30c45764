/*
 * Takes one remote call from its name to its sealed answer. Failures go back unsealed as `ok:
 * false` with a text, while an answer is sealed with the same `seal` that opened the parameters.
 */
import { ZodError, z } from 'zod';
import { AES256Encryption } from '@/encryption/encryptor';
import { sealText } from '@/encryption/sealedText';
import { random } from '@/platform/cryptography/random';
import type { CallAnswer, Sealed } from '../../relay/relayTypes';
import type { RecordSeal } from '../accountKeys';
import type { Computer } from '../computer';
import type { Call } from './call';

interface SealedCall {
    /** The machine or session that is called. */
    id: string;
    seal: RecordSeal;
    name: string;
    params: Sealed;
}

/** Opens the parameters, does the work and seals the answer, unless a fault switch wants another one. */
export async function answerCall<Context extends { computer: Computer }>(
    calls: readonly Call<Context>[],
    context: Context,
    { id, seal, name, params }: SealedCall,
): Promise<CallAnswer> {
    const call = calls.find((candidate) => candidate.name === name);
    if (!call) return { ok: false, error: `Unknown method: ${name}` };
    const opened = await seal.open(params);
    if (opened === null) return { ok: false, error: 'The parameters do not open' };
    let answer: object;
    try {
        answer = await call.answer(context, opened);
    } catch (error) {
        // The `ZodError` usually stems from the schema check in `sessionCall` or `machineCall`,
        // which runs inside `call.answer`.
        const text = error instanceof ZodError ? `Invalid parameters: ${z.prettifyError(error)}` : String(error);
        return { ok: false, error: text };
    }
    // The fault is taken only after the work has succeeded. A failed call does not use it up, and
    // a spoilt answer does not undo what the call did.
    switch (context.computer.relay.faults.take('callAnswer', name, `${id}:${name}`)?.answer) {
        case 'wrongKey':
            // Sealed with a fresh random key, so the caller cannot open it.
            return { ok: true, result: await sealText(new AES256Encryption(random.bytes(32)), answer) };
        case 'null':
            return { ok: true, result: await seal.seal(null) };
        case 'wrongShape':
            return { ok: true, result: await seal.seal({ riddle: 42 }) };
        default:
            return { ok: true, result: await seal.seal(answer) };
    }
}
