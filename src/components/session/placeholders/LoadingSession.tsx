import { View } from 'react-native';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { placeholderStyles as styles } from './placeholderStyles';

/** Nothing is known of the session or its messages yet. */
export function LoadingSession() {
    const isLineDown = useIsLineDown();
    return (
        <View aria-live="polite" style={styles.column}>
            <Spinner />
            {isLineDown ? <Text style={styles.line}>{t('status.lineDown')}</Text> : null}
        </View>
    );
}
