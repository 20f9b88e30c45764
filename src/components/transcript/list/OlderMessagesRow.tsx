import { ActivityIndicator, View } from 'react-native';
import { useUnistyles } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/RoundButton';
import { t } from '@/text/t';
import type { OlderStatus } from './olderPages';

export const OLDER_ROW_HEIGHT = 32;

interface Props {
    status: OlderStatus;
    /** Blank room above it. */
    inset: number;
    onRetry: () => void;
    onLoadMore: () => void;
}

/** Beyond the oldest entry: why there is nothing older yet. */
export function OlderMessagesRow({ status, inset, onRetry, onLoadMore }: Props) {
    const { colors } = useUnistyles().theme;
    return (
        <View style={[row, { height: inset + OLDER_ROW_HEIGHT, paddingTop: inset }]}>
            {status === 'loading' ? (
                <ActivityIndicator size="small" aria-label={t('common.loading')} color={colors.textSecondary} />
            ) : null}
            {status === 'error' ? <RoundButton {...button} title={t('common.retry')} onPress={onRetry} /> : null}
            {status === 'load-more' ? (
                <RoundButton {...button} title={t('common.loadMore')} onPress={onLoadMore} />
            ) : null}
        </View>
    );
}

const row = { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' } as const;
const button = { size: 'small', display: 'inverted' } as const;
