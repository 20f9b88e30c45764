import type { BrowserContext } from 'playwright-core';

/** Lets no request of this browser reach the relay until the returned function is called. */
export async function cutOff(context: BrowserContext, relayUrl: string): Promise<() => Promise<void>> {
    const pattern = `${relayUrl}/**`;
    await context.route(pattern, (route) => route.abort('connectionrefused'));
    return () => context.unroute(pattern);
}
