import type { ExternalLinkProps } from './externalUrl.types';

/** Opens an address in a tab of its own, which cannot reach back into this one. */
export async function openExternalUrl(url: string): Promise<void> {
    window.open(url, '_blank', 'noopener,noreferrer');
}

/** A real link, so that the keyboard reaches it and the browser shows where it leads. */
export function externalLink(url: string): ExternalLinkProps {
    const anchor = { href: url, hrefAttrs: { target: 'blank', rel: 'noopener noreferrer' } };
    return { role: 'link', ...anchor };
}
