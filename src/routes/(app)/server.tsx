/*
 * Shows the server configuration and sets its own header title, because the stack's list has no
 * entry for it.
 */
import { Stack } from 'expo-router';
import { ServerConfig } from '@/components/onboarding/ServerConfig';
import { t } from '@/text/t';

export default function ServerConfigScreen() {
    return (
        <>
            <Stack.Screen options={{ headerTitle: t('server.title'), headerTitleAlign: 'center' }} />
            <ServerConfig />
        </>
    );
}
