import { useFocusEffect, useRouter } from 'expo-router';
import { type ReactElement, useCallback } from 'react';
import { useAuth } from '@/auth/AuthContext';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Guard } from '@/components/kit/Guard';
import { holdRequest } from '@/components/onboarding/pairingLink/heldRequest';
import { leaveScreen } from '@/hooks/navigation/leaveScreen';
import { t } from '@/text/t';
import { FailurePage } from './FailurePage';

interface Props {
    route: { name: string; params?: object };
    children: ReactElement;
}

/**
 * The screens that open while nobody is signed in. Every other screen is about an account, and so is a new one until it
 * is added here.
 */
const OPEN_TO_ANYBODY = new Set(['index', 'server', 'restore/index', 'restore/manual', 'gallery']);

/** Stands around each screen. When one cannot be drawn, the other screens and the sidebar go on. */
export function guardScreen({ route, children }: Props): ReactElement {
    return (
        <Guard fallback={(error, retry) => <ScreenFailed error={error} onRetry={retry} />}>
            {OPEN_TO_ANYBODY.has(route.name) ? children : <SignedInOnly route={route}>{children}</SignedInOnly>}
        </Guard>
    );
}

function SignedInOnly({ route, children }: Props) {
    return useAuth().isAuthenticated ? children : <LeadHome route={route} />;
}

function LeadHome({ route: { name, params = {} } }: Pick<Props, 'route'>) {
    const router = useRouter();
    const [computerKey] = name === 'terminal/index' ? Object.keys(params) : [];
    useFocusEffect(
        useCallback(() => {
            holdRequest(computerKey);
            router.dismissTo('/');
        }, [router, computerKey]),
    );
    return null;
}

function ScreenFailed({ error, onRetry }: { error: unknown; onRetry: () => void }) {
    const router = useRouter();
    const leave = () => leaveScreen(router);
    return (
        <FailurePage title={t('errors.unknownError')} error={error}>
            <RoundButton title={t('common.retry')} onPress={onRetry} />
            <RoundButton title={t('common.back')} display="inverted" size="normal" onPress={leave} />
        </FailurePage>
    );
}
