import type { BrowserContext } from 'playwright-core';

/** Blocks all requests of this browser to the relay until the returned function is called. */
export async function cutOff(context: BrowserContext, relayUrl: string): Promise<() => Promise<void>> {
    const pattern = `${relayUrl}/**`;
    await context.route(pattern, (route) => route.abort('connectionrefused'));
    return () => context.unroute(pattern);
}
