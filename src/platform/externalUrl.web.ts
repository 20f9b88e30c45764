/** Opens an address in a tab of its own, which cannot reach back into this one. */
export async function openExternalUrl(url: string): Promise<void> {
    window.open(url, '_blank', 'noopener,noreferrer');
}
