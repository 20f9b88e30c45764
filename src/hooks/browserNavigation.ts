import { usePathname } from 'expo-router';
import { useEffect } from 'react';
import { create } from 'zustand';
import {
    applyRouteHistoryPathname,
    createRouteHistory,
    type RouteDirection,
    type RouteHistory,
} from '@/utils/routeHistory';

interface BrowserNavigation {
    /** Null until the first screen shows. */
    routeHistory: RouteHistory | null;
    /** A step that the app itself has just begun. */
    pendingRouteDirection: RouteDirection | null;
    syncRoutePathname(path: string): void;
    markRouteBack(): void;
    markRouteForward(): void;
}

export const useBrowserNavigationStore = create<BrowserNavigation>()((set) => ({
    routeHistory: null,
    pendingRouteDirection: null,
    syncRoutePathname: (path) =>
        set(({ routeHistory, pendingRouteDirection }) => ({
            routeHistory: routeHistory
                ? applyRouteHistoryPathname(routeHistory, path, pendingRouteDirection)
                : createRouteHistory(path),
            pendingRouteDirection: null,
        })),
    markRouteBack: () => set({ pendingRouteDirection: 'back' }),
    markRouteForward: () => set({ pendingRouteDirection: 'forward' }),
}));

/** Keeps the history of addresses. It stands once in the app. */
export function useBrowserNavigationShortcuts(): void {
    const path = usePathname();
    const syncRoutePathname = useBrowserNavigationStore((state) => state.syncRoutePathname);
    useEffect(() => syncRoutePathname(path), [path, syncRoutePathname]);
}

/** Asking can fail while the screens are being built. */
export function getNavigatorCanGoBack(router: { canGoBack(): boolean }): boolean {
    try {
        return router.canGoBack();
    } catch {
        return false;
    }
}
