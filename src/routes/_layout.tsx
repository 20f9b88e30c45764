import { Stack } from 'expo-router';
import { useEffect, useState } from 'react';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { loadFonts } from '@/components/kit/fonts';
import { ModalProvider } from '@/modal/ModalProvider';

export default function RootLayout() {
    const [isReady, setReady] = useState(false);
    useEffect(() => {
        loadFonts()
            .catch((error: unknown) => console.error('No fonts:', error))
            .finally(() => setReady(true));
    }, []);
    if (!isReady) return null;
    return (
        <KeyboardProvider>
            <ModalProvider>
                <Stack screenOptions={{ headerShown: false }} />
            </ModalProvider>
        </KeyboardProvider>
    );
}
