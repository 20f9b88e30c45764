import { useNavigationContainerRef, usePathname, useRouter } from 'expo-router';
import { useEffect } from 'react';
import { create } from 'zustand';
import {
    applyRouteHistoryPathname,
    canUseRouteBack,
    createRouteHistory,
    getNavigatorCanGoBack,
    type RouteDirection,
    type RouteHistory,
} from '@/utils/addresses/routeHistory';
import { useOverlayNav } from './useOverlayNav';

/** The part of the navigator's state that is read here. */
interface NavigatorState {
    index?: number;
    routes: { name: string; state?: NavigatorState }[];
}

type Router = Pick<ReturnType<typeof useRouter>, 'back' | 'canGoBack'>;

interface BrowserNavigation {
    /** Null until the first screen shows. */
    routeHistory: RouteHistory | null;
    /** The direction of a step that the app itself has just begun, until the new address is known. */
    pendingRouteDirection: RouteDirection | null;
    isBesideSidebar: boolean;
    readNavigator(): NavigatorState | undefined;
    syncRoutePathname(path: string): void;
    markRouteBack(): void;
    markRouteForward(): void;
}

export const useBrowserNavigationStore = create<BrowserNavigation>()((set) => ({
    routeHistory: null,
    pendingRouteDirection: null,
    isBesideSidebar: false,
    readNavigator: () => undefined,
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

/** The address of the open screen. */
export function getShownPath(): string | undefined {
    const { routeHistory } = useBrowserNavigationStore.getState();
    return routeHistory?.stack[routeHistory.cursor];
}

/**
 * The names of the screens that lie on top of each other, the open one last. `routeHistory` does not tell this, as it
 * also holds screens that were closed.
 */
export function listOpenScreens(): string[] {
    let state = useBrowserNavigationStore.getState().readNavigator();
    for (let inner = state; inner; inner = inner.routes[inner.index ?? inner.routes.length - 1]?.state) state = inner;
    return state?.routes.map(({ name }) => name) ?? [];
}

/** Keeps the history of addresses up to date, and gives this store access to the navigator. Used once in the app. */
export function useBrowserNavigationShortcuts(): void {
    const navigator = useNavigationContainerRef();
    useEffect(
        () => useBrowserNavigationStore.setState({ readNavigator: () => navigator.current?.getRootState() }),
        [navigator],
    );
    const path = usePathname();
    const syncRoutePathname = useBrowserNavigationStore((state) => state.syncRoutePathname);
    useEffect(() => syncRoutePathname(path), [path, syncRoutePathname]);
}

/** Goes one step back: inside the open screen if it has such a step, otherwise to the screen before it. */
export function goBackInShell(router: Router): void {
    if (useOverlayNav.getState().back()) return;
    const { routeHistory, markRouteBack } = useBrowserNavigationStore.getState();
    if (!canStepBack(routeHistory, router)) return;
    markRouteBack();
    router.back();
}

const canStepBack = (history: RouteHistory | null, router: Router) =>
    canUseRouteBack(history, getNavigatorCanGoBack(router));

export function useCanGoBackInShell(): boolean {
    const router = useRouter();
    const history = useBrowserNavigationStore((state) => state.routeHistory);
    const canOverlayBack = useOverlayNav((state) => state.canBack);
    return canOverlayBack || canStepBack(history, router);
}
