/*
 * Prepares the app and wraps its screens in the providers they share. The calls at module level
 * run once on import, before React renders anything. After that `useAppStart` decides what is
 * drawn: nothing while the app is starting, an error page if the start failed, and otherwise the
 * navigator with its helpers. The credentials that the start yields go to `AuthProvider`, or to
 * the error page.
 */
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { KeyboardProvider } from 'react-native-keyboard-controller';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';
import { AuthProvider } from '@/auth/AuthContext';
import { BarcodeScannerHost } from '@/components/shell/BarcodeScannerHost';
import { BrowserNavigationShortcuts } from '@/components/shell/BrowserNavigationShortcuts';
import { CommandPaletteProvider } from '@/components/shell/CommandPalette';
import { HorizontalSafeAreaWrapper } from '@/components/shell/HorizontalSafeAreaWrapper';
import { NavigationTheme } from '@/components/shell/NavigationTheme';
import { NotificationTaps } from '@/components/shell/NotificationTaps';
import { SidebarNavigator } from '@/components/shell/SidebarNavigator';
import { StartFailed } from '@/components/shell/StartFailed';
import { StatusBarProvider } from '@/components/shell/StatusBarProvider';
import { UnknownAccount } from '@/components/shell/UnknownAccount';
import { useAppStart } from '@/components/shell/useAppStart';
import { LeftSpeech } from '@/components/voice/LeftSpeech';
import { useTrackScreens } from '@/hooks/navigation/useTrackScreens';
import { useConsoleOutput } from '@/hooks/useConsoleOutput';
import { ModalProvider } from '@/modal/ModalProvider';
import { splashScreen } from '@/platform/app/splashScreen';
import { keepInputMethodKeys } from '@/platform/input/inputMethod';
import { touches } from '@/platform/input/touches';
import { prepareNotifications } from '@/platform/notifications/notifications';
import { initConsoleLogging } from '@/sync/consoleLogging';

export { ErrorBoundary } from 'expo-router';

// Before the first view is drawn: a notification may arrive, the splash screen may vanish, early console output belongs
// in the log, and a key may be the input method's.
prepareNotifications();
keepInputMethodKeys();
splashScreen.keep();
initConsoleLogging();

export default function RootLayout() {
    const start = useAppStart();
    useTrackScreens();
    useConsoleOutput();
    // Stands below the hooks, because React needs the same hooks in each render. No provider is
    // mounted until the start has ended, so `AuthProvider` has its initial credentials from its
    // first render on.
    if (start.kind === 'starting') return null;
    // The outer providers serve both outcomes. A failed start has no `AuthProvider`, so
    // `StartFailed` gets the error and credentials as props, and a `ModalProvider` of its own.
    // Otherwise the modal provider lies inside the authentication provider, so what it holds can
    // use both. `NotificationTaps` and its neighbours stand beside the navigator and not in a
    // screen, so they stay mounted when the route changes. `initialWindowMetrics` provides insets
    // for the first render, before anything is measured.
    return (
        <SafeAreaProvider initialMetrics={initialWindowMetrics}>
            <KeyboardProvider preload={false}>
                {/* No themed style: in a browser this view of another library would not understand it. */}
                <GestureHandlerRootView>
                    <touches.Root>
                        <StatusBarProvider />
                        <NavigationTheme>
                            {start.kind === 'failed' ? (
                                <ModalProvider>
                                    <StartFailed error={start.error} credentials={start.credentials} />
                                </ModalProvider>
                            ) : (
                                <AuthProvider initialCredentials={start.credentials}>
                                    <BarcodeScannerHost />
                                    <ModalProvider>
                                        <BrowserNavigationShortcuts />
                                        <CommandPaletteProvider>
                                            <HorizontalSafeAreaWrapper>
                                                <SidebarNavigator />
                                            </HorizontalSafeAreaWrapper>
                                        </CommandPaletteProvider>
                                        <NotificationTaps />
                                        <UnknownAccount />
                                        <LeftSpeech />
                                    </ModalProvider>
                                </AuthProvider>
                            )}
                        </NavigationTheme>
                    </touches.Root>
                </GestureHandlerRootView>
            </KeyboardProvider>
        </SafeAreaProvider>
    );
}
