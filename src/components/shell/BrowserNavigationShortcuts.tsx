import { useBrowserNavigationShortcuts } from '@/hooks/navigation/browserNavigation';

/** Draws nothing: it follows the router for the way back in the sidebar. */
export function BrowserNavigationShortcuts() {
    useBrowserNavigationShortcuts();
    return null;
}
