/*
 * Lets a person steer the running relay over HTTP, without a token. One builder wraps a command
 * runner, the other exposes the fault switches and the offer of an update. Neither keeps state:
 * they pass validated bodies to the functions and the `Faults` object they were given, so a change
 * acts wherever those are shared.
 */
import { z } from 'zod';
import { type Faults, faultSchema } from '../faults';
import { openRoute, Refusal, type Route } from '../http/route';

/** The simulated computer's prompt over HTTP: `curl -d '{"line":"session permission"}' …/dev/command`. */
export function commandRoute(runCommand: (line: string) => Promise<string>): Route {
    return openRoute({
        method: 'POST',
        path: '/dev/command',
        namesClient: false,
        body: z.object({ line: z.string() }),
        answer: async ({ body }) => {
            try {
                return { output: await runCommand(body.line) };
            } catch (error) {
                // A failed command becomes a 400 with its message, so the person at the prompt
                // reads what went wrong. Thrown values that aren't errors are turned into text.
                throw new Refusal(400, error instanceof Error ? error.message : String(error));
            }
        },
    });
}

/** The fault switches over HTTP: `curl -d '{"kind":"delay","at":"/v1/sessions","ms":3000}' …/dev/faults`. */
export function controlRoutes(faults: Faults, offerUpdate: (url: string | null) => void): Route[] {
    const common = { path: '/dev/faults', namesClient: false };
    return [
        openRoute({ ...common, method: 'GET', answer: () => ({ faults: faults.list() }) }),
        openRoute({
            ...common,
            method: 'POST',
            body: faultSchema,
            answer: ({ body }) => {
                faults.set(body);
                // Answers with the whole list, so the caller also sees the switches that were set
                // earlier.
                return { faults: faults.list() };
            },
        }),
        openRoute({
            ...common,
            method: 'DELETE',
            answer: () => {
                faults.clear();
                return { faults: [] };
            },
        }),
        openRoute({
            method: 'POST',
            path: '/dev/update',
            namesClient: false,
            body: z.object({ url: z.url().nullable() }),
            answer: ({ body }) => {
                // Null is valid here and is passed on like an address, but the field itself can't
                // be left out.
                offerUpdate(body.url);
                return {};
            },
        }),
    ];
}
