/*
 * Sets the translated title and the picture side by side. The title is held to one line, so that a
 * long translation cannot make the header taller.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { MouseOnThePhone } from './MouseOnThePhone';

/** What stands in the header above the list of changes. */
export function ChangelogTitle() {
    return (
        <View style={styles.row}>
            <Text role="heading" numberOfLines={1} style={styles.text}>
                {t('navigation.whatsNew')}
            </Text>
            <MouseOnThePhone size={40} />
        </View>
    );
}

/**
 * The text takes the tint of the header, not the text colour of the entries.
 */
const styles = StyleSheet.create((theme) => ({
    row: { flexDirection: 'row', alignItems: 'center', gap: 6 },
    text: { ...Typography.default('semiBold'), fontSize: 16, fontWeight: '600', color: theme.colors.header.tint },
}));
