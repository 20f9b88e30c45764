import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';

/** Says that an edit replaces every occurrence of its old text, though the diff shows only one. */
export const ReplaceAllBadge = () => <Text style={styles.badge}>{t('tools.multiEdit.replaceAll')}</Text>;

const styles = StyleSheet.create((theme) => ({
    badge: {
        ...Typography.default('semiBold'),
        paddingHorizontal: 8,
        paddingVertical: 2,
        borderRadius: 10,
        fontSize: 12,
        color: theme.colors.fab.icon,
        backgroundColor: theme.colors.fab.background,
    },
}));
