import { StyleSheet } from 'react-native-unistyles';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { PageNotice } from '@/components/kit/PageNotice';
import { Text } from '@/components/kit/Text';
import { t } from '@/text/t';

/** The text of an error comes from the computer, and may be of any length. */
export const shortened = (text: string) => (text.length > 2_000 ? `${text.slice(0, 2_000)}…` : text);

/** Shown in place of the whole list. */
export function ChangesMessage({ message, onRetry }: { message: string; onRetry?: () => void }) {
    return (
        <PageNotice text={shortened(message)}>
            {onRetry && <TextButton title={t('common.retry')} onPress={onRetry} />}
        </PageNotice>
    );
}

/** Shown in place of one file's diff, or above the list. */
export function NoticeLine({ text }: { text: string }) {
    return <Text style={styles.line}>{shortened(text)}</Text>;
}

const styles = StyleSheet.create((theme) => ({
    line: {
        paddingHorizontal: 16,
        paddingVertical: 13,
        fontSize: 13,
        lineHeight: 18,
        textAlign: 'center',
        color: theme.colors.textSecondary,
    },
}));
