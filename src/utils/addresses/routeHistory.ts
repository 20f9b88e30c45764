/** The addresses that the app has shown, with a cursor as a browser has one. */
export interface RouteHistory {
    readonly stack: readonly string[];
    readonly cursor: number;
}

export type RouteDirection = 'back' | 'forward';

export const createRouteHistory = (path: string): RouteHistory => ({ stack: [path], cursor: 0 });

/** Called when the app shows an address. A step back or forward moves the cursor; any other arrival adds an entry. */
export function applyRouteHistoryPathname(
    history: RouteHistory,
    path: string,
    direction: RouteDirection | null,
): RouteHistory {
    const { stack, cursor } = history;
    if (stack[cursor] === path) return history;
    if (direction) {
        const target = direction === 'back' ? cursor - 1 : cursor + 1;
        if (stack[target] === path) return { stack, cursor: target };
    }
    return { stack: [...stack.slice(0, cursor + 1), path], cursor: cursor + 1 };
}

export const canRouteBack = ({ cursor }: RouteHistory): boolean => cursor > 0;

export const canRouteForward = ({ stack, cursor }: RouteHistory): boolean => cursor < stack.length - 1;

/** `canGoBack` may throw while the screens are being built. */
export function getNavigatorCanGoBack(router: { canGoBack(): boolean }): boolean {
    try {
        return router.canGoBack();
    } catch {
        return false;
    }
}

/** The router may have dropped screens that the history still names. */
export const canUseRouteBack = (history: RouteHistory | null, canRouterGoBack: boolean): boolean =>
    history !== null && canRouteBack(history) && canRouterGoBack;
