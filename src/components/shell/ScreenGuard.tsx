import { useRouter } from 'expo-router';
import { Component, type ReactElement } from 'react';
import { RoundButton } from '@/components/kit/RoundButton';
import { t } from '@/text/t';
import { FailurePage } from './FailurePage';

interface Props {
    children: ReactElement;
}

interface State {
    failure: { error: unknown } | null;
}

class ScreenGuard extends Component<Props, State> {
    override state: State = { failure: null };

    static getDerivedStateFromError(error: unknown): State {
        return { failure: { error } };
    }

    override render() {
        const { failure } = this.state;
        if (!failure) return this.props.children;
        return <ScreenFailed error={failure.error} onRetry={() => this.setState({ failure: null })} />;
    }
}

/** A screen that cannot be drawn costs only itself: the others, and the sidebar, go on. */
export function guardScreen({ children }: Props): ReactElement {
    return <ScreenGuard>{children}</ScreenGuard>;
}

function ScreenFailed({ error, onRetry }: { error: unknown; onRetry: () => void }) {
    const router = useRouter();
    const leave = () => (router.canGoBack() ? router.back() : router.replace('/'));
    return (
        <FailurePage title={t('errors.unknownError')} error={error}>
            <RoundButton title={t('common.retry')} onPress={onRetry} />
            <RoundButton title={t('common.back')} display="inverted" size="normal" onPress={leave} />
        </FailurePage>
    );
}
