/*
 * Draws a spinner, a retry button, a load-more button or blank room, as `status` says. The
 * transcript passes it as the list's footer, which an inverted list shows at the top.
 */
import { View } from 'react-native';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Spinner } from '@/components/kit/Spinner';
import { t } from '@/text/t';
import type { OlderStatus } from './olderPages';

export const OLDER_ROW_HEIGHT = 32;

interface Props {
    status: OlderStatus;
    /** Blank room above the row. */
    inset: number;
    onRetry: () => void;
    onLoadMore: () => void;
}

/** Stands beyond the oldest entry, and says why nothing older is there yet. */
export function OlderMessagesRow({ status, inset, onRetry, onLoadMore }: Props) {
    // The height is the same for each status, so nothing moves when a button replaces the spinner.
    // With an inset of 80 the row is 112 high, and its content gets the lower 32.
    return (
        <View style={[row, { height: inset + OLDER_ROW_HEIGHT, paddingTop: inset }]}>
            {status === 'loading' ? <Spinner /> : null}
            {status === 'error' ? <RoundButton {...button} title={t('common.retry')} onPress={onRetry} /> : null}
            {status === 'load-more' ? (
                <RoundButton {...button} title={t('common.loadMore')} onPress={onLoadMore} />
            ) : null}
        </View>
    );
}

const row = { flexDirection: 'row', alignItems: 'center', justifyContent: 'center' } as const;
const button = { size: 'small', display: 'inverted' } as const;
