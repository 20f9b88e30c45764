import { Linking } from 'react-native';
import type { ExternalLinkProps } from './externalUrl.types';

/** Hands an address to the app that opens its kind, the browser for web addresses. Fails when there is none. */
export async function openExternalUrl(url: string): Promise<void> {
    await Linking.openURL(url);
}

/** The props that make a text the link to an address outside the app. */
export function externalLink(url: string): ExternalLinkProps {
    return {
        role: 'link',
        // Nobody waits for the other app; if there is none, the tap does nothing.
        onPress: () => void openExternalUrl(url).catch(() => {}),
    };
}
