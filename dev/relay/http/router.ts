/*
 * Turns a method and path into a route plus its decoded parameters. The constructor splits every
 * route path once and sorts the results, so a lookup only walks that list and takes the first
 * entry whose method, segment count and fixed segments agree. No fit gives undefined, while a
 * malformed escape in a parameter throws a `Refusal` instead.
 */
import { Refusal, type Route } from './route';

interface Compiled {
    route: Route;
    segments: string[];
}

/** Finds the route of a path. A fixed segment goes before a parameter: `/v1/user/search` before `/v1/user/{id}`. */
export class Router {
    private compiled: Compiled[];

    constructor(routes: Route[]) {
        // One more than the number of braces: `/v1/user/search` gives 1 and `/v1/user/{id}` gives
        // 2. The sort is stable, so routes with equal counts keep the order in which they were
        // passed.
        const parameters = ({ path }: Route) => path.split('{').length;
        this.compiled = routes
            .toSorted((first, second) => parameters(first) - parameters(second))
            .map((route) => ({ route, segments: route.path.split('/') }));
    }

    find(method: string, path: string): { route: Route; params: Record<string, string> } | undefined {
        const given = path.split('/');
        for (const { route, segments } of this.compiled) {
            if (route.method === method && segments.length === given.length) {
                const params = match(segments, given);
                if (params !== undefined) {
                    return { route, params };
                }
            }
        }
        return undefined;
    }
}

function match(segments: string[], given: string[]): Record<string, string> | undefined {
    const params: Record<string, string> = {};
    for (const [index, segment] of segments.entries()) {
        const text = given[index]!;
        if (segment.startsWith('{')) {
            // Decoding comes after the split, so `%2F` puts a slash into the value without adding
            // a segment.
            params[segment.slice(1, -1)] = decode(text);
        } else if (segment !== text) {
            return undefined;
        }
    }
    return params;
}

function decode(text: string): string {
    try {
        return decodeURIComponent(text);
    } catch {
        throw new Refusal(400, 'Malformed path');
    }
}
