/*
 * Defines what a remote call is and builds calls for sessions and for machines. Both builders wrap
 * a typed handler so that it fits the untyped `answer`.
 */
import type { z } from 'zod';
import type { Computer } from '../computer';
import type { Machine } from '../machine';
import type { Session } from '../session';

export interface SessionContext {
    computer: Computer;
    session: Session;
}

export interface MachineContext {
    computer: Computer;
    machine: Machine;
}

/** A remote call. It always answers an object, because clients take null, false, 0 and "" for no answer. */
export interface Call<Context> {
    name: string;
    answer(context: Context, params: unknown): Promise<object>;
}

export function sessionCall<Params>(
    name: string,
    params: z.ZodType<Params>,
    answer: (context: SessionContext, params: Params) => object | Promise<object>,
): Call<SessionContext> {
    // `parse` throws on bad parameters before the handler runs, and `answerCall` turns that into
    // an error text. Being async, the wrapper makes a synchronous throw a rejection too.
    return { name, answer: async (context, given) => answer(context, params.parse(given)) };
}

export function machineCall<Params>(
    name: string,
    params: z.ZodType<Params>,
    answer: (context: MachineContext, params: Params) => object | Promise<object>,
): Call<MachineContext> {
    return { name, answer: async (context, given) => answer(context, params.parse(given)) };
}
