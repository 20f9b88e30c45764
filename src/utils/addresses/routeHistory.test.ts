/*
 * Replays a series of arrivals from a first address and compares the whole history, stack and
 * cursor, that results. An announced direction counts only if the neighbouring entry holds the
 * address that arrives; otherwise the arrival is added after the cursor. The last test asks the
 * resulting histories whether a step is possible.
 */
import { expect, it } from 'vitest';
import {
    applyRouteHistoryPathname,
    canRouteForward,
    canUseRouteBack,
    createRouteHistory,
    type RouteDirection,
} from './routeHistory';

type Arrival = string | [path: string, direction: RouteDirection];

const travel = (first: string, ...arrivals: Arrival[]) =>
    arrivals.reduce((history, arrival) => {
        // A bare string is an arrival that nobody announced, so it can never move the cursor back.
        const [path, direction] = typeof arrival === 'string' ? [arrival, null] : arrival;
        return applyRouteHistoryPathname(history, path, direction);
    }, createRouteHistory(first));

// In the second row A, B, C leave the cursor at 2 and the step back puts it at 1. D then cuts off
// everything after index 1, which gives A, B, D and cursor 2.
it.each<[string, Arrival[], string, number]>([
    ['an announced step back keeps what lay ahead', ['B', 'C', ['B', 'back']], 'ABC', 1],
    ['a new address drops what lay ahead', ['B', 'C', ['B', 'back'], 'D'], 'ABD', 2],
    ['an announced step forward returns to it', ['B', 'C', ['B', 'back'], ['C', 'forward']], 'ABC', 2],
    ['the phone’s own Back is a new entry', ['B', 'C', 'B'], 'ABCB', 3],
    ['a step that leads elsewhere is a new entry', ['B', 'C', ['A', 'back']], 'ABCA', 3],
    ['no step leads before the first entry', [['B', 'back']], 'AB', 1],
    ['the same address again changes nothing', ['B', 'B', ['B', 'back']], 'AB', 1],
])('%s', (_, arrivals, stack, cursor) => {
    // Addresses are single letters, so spreading "ABD" yields the three entries of the stack.
    expect(travel('A', ...arrivals)).toEqual({ stack: [...stack], cursor });
});

it('can step back only where both the history and the router can', () => {
    expect(canUseRouteBack(travel('A', 'B'), true)).toBe(true);
    expect(canUseRouteBack(travel('A', 'B'), false)).toBe(false);
    expect(canUseRouteBack(travel('A'), true)).toBe(false);
    expect(canUseRouteBack(null, true)).toBe(false);
    expect([canRouteForward(travel('A', 'B')), canRouteForward(travel('A', 'B', ['A', 'back']))]).toEqual([
        false,
        true,
    ]);
});
