/*
 * Shows a spinner, and adds a line of text while the connection is reported as down, so that a
 * long wait has an explanation.
 */
import { LiveRegion } from '@/components/kit/LiveRegion';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { placeholderStyles as styles } from './placeholderStyles';

/** Shown while nothing is known of the session or its messages yet. */
export function LoadingSession() {
    // Read from the store by a hook, so the text can come and go while the spinner stays.
    const isLineDown = useIsLineDown();
    return (
        <LiveRegion style={styles.column}>
            <Spinner />
            {isLineDown ? <Text style={styles.line}>{t('status.lineDown')}</Text> : null}
        </LiveRegion>
    );
}
