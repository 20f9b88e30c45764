/*
 * Shows in the middle of a screen why a session can't be displayed. The icon and the words come
 * from absenceWords, which WithSession uses too, so both places tell the same.
 */
import { View } from 'react-native';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import type { SessionAbsence } from '@/hooks/session/useSessionAbsence';
import { absenceWords } from './absenceWords';
import { placeholderStyles as styles } from './placeholderStyles';

export function SessionAbsent({ absence }: { absence: SessionAbsence }) {
    const { icon, title, text } = absenceWords(absence);
    return (
        <View style={styles.column}>
            <Icon name={icon} size={48} style={styles.icon} />
            <Text style={styles.title}>{title}</Text>
            <Text style={styles.line}>{text}</Text>
        </View>
    );
}
