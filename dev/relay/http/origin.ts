/**
 * Pages of this computer may call the relay from any port; pages from elsewhere may not,
 * although the browser that shows them could reach it. Apps send no origin.
 */
export function isAllowedOrigin(origin: string | undefined): boolean {
    if (origin === undefined) {
        return true;
    }
    const host = URL.canParse(origin) ? new URL(origin).hostname : '';
    return ['localhost', '127.0.0.1', '[::1]'].includes(host) || host.endsWith('.localhost');
}
