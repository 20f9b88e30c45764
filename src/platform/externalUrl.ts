import { Linking } from 'react-native';

/** Hands an address to the app that opens its kind, the browser for web addresses. Fails when there is none. */
export async function openExternalUrl(url: string): Promise<void> {
    await Linking.openURL(url);
}
