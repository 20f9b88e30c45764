import type { z } from 'zod';
import type { Account } from '../accountContext';
import type { Faults } from '../faults';

/** Thrown by a route: the status, and a text or record as the body. */
export class Refusal extends Error {
    constructor(
        readonly status: number,
        readonly body: string | Record<string, unknown>,
    ) {
        super(typeof body === 'string' ? body : JSON.stringify(body));
    }
}

/** An answer that is not JSON. */
export interface Reply {
    reply: { type: string; body: string | Uint8Array };
}

interface OpenCall<Body> {
    params: Record<string, string>;
    query: URLSearchParams;
    body: Body;
    /** The address under which the caller reached the relay. */
    origin: string;
    /** The names by which a fault switch can refer to this call. */
    names: readonly string[];
    faults: Faults;
}

export interface AccountCall<Body> extends OpenCall<Body> {
    account: Account;
}

interface RouteBase<Body> {
    method: 'GET' | 'POST' | 'PUT' | 'DELETE';
    /** Segments in braces are parameters: `/v1/sessions/{id}`. */
    path: string;
    /** False for requests that the app sends without the `X-Ombrix-Client` header. */
    namesClient?: boolean;
    /** The schema of the JSON body. Without a schema, `answer` gets no body. */
    body?: z.ZodType<Body>;
    /** Hands the body over unparsed, for files. */
    rawBody?: boolean;
}

export interface RawBody {
    type: string;
    bytes: Buffer;
}

export type Route = RouteBase<unknown> &
    (
        | { access: 'open'; answer(call: OpenCall<unknown>): unknown }
        | { access: 'account'; answer(call: AccountCall<unknown>): unknown }
    );

/** A route for whoever holds a token. */
export function accountRoute<Body = undefined>(
    route: RouteBase<Body> & { answer(call: AccountCall<Body>): unknown },
): Route {
    return { ...route, access: 'account' } as Route;
}

/** A route that asks for no token. */
export function openRoute<Body = undefined>(route: RouteBase<Body> & { answer(call: OpenCall<Body>): unknown }): Route {
    return { ...route, access: 'open' } as Route;
}

export function found<Value>(value: Value | undefined | null, text: string): Value {
    if (value === undefined || value === null) {
        throw new Refusal(404, text);
    }
    return value;
}

/** A query value, undefined where it is missing. */
export function wholeNumber(query: URLSearchParams, name: string): number | undefined {
    const text = query.get(name);
    if (text === null) {
        return undefined;
    }
    if (!/^\d{1,15}$/.test(text)) {
        throw new Refusal(400, `${name} is not a whole number`);
    }
    return Number(text);
}
