import { Slot } from 'expo-router';
import { useEffect, useState } from 'react';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { StyleSheet } from 'react-native-unistyles';
import { AuthProvider } from '@/auth/AuthContext';
import { startApp } from '@/components/shell/startApp';
import { ModalProvider } from '@/modal/ModalProvider';
import type { Credentials } from '@/sync/relay/credentials';

export default function RootLayout() {
    const [start, setStart] = useState<{ credentials: Credentials | null } | null>(null);
    useEffect(() => {
        startApp().then(
            (credentials) => setStart({ credentials }),
            (error: unknown) => console.error('Error initializing:', error),
        );
    }, []);
    if (!start) return null;
    return (
        <KeyboardProvider preload={false}>
            <GestureHandlerRootView style={styles.root}>
                <AuthProvider initialCredentials={start.credentials}>
                    <ModalProvider>
                        <Slot />
                    </ModalProvider>
                </AuthProvider>
            </GestureHandlerRootView>
        </KeyboardProvider>
    );
}

const styles = StyleSheet.create((theme) => ({
    root: { flex: 1, backgroundColor: theme.colors.groupped.background },
}));
