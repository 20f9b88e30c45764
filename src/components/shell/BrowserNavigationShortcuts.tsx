import { useBrowserNavigationShortcuts } from '@/hooks/navigation/browserNavigation';

/** Draws nothing. It follows the router, so that the back button above the sidebar knows where it leads. */
export function BrowserNavigationShortcuts() {
    useBrowserNavigationShortcuts();
    return null;
}
