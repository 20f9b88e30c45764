/*
 * A fixed notice that the session was deleted. It takes no props and uses the same texts and icon
 * that absenceWords gives for a deleted session.
 */
import { View } from 'react-native';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { t } from '@/text/t';
import { placeholderStyles as styles } from './placeholderStyles';

export function SessionDeleted() {
    return (
        <View style={styles.column}>
            <Icon name="trash-outline" size={48} style={styles.icon} />
            <Text style={styles.title}>{t('errors.sessionDeleted')}</Text>
            <Text style={styles.line}>{t('errors.sessionDeletedDescription')}</Text>
        </View>
    );
}
