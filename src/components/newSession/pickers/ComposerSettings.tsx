/*
 * Draws the two levels of the settings popup: the settings with their present values, and the
 * options of one setting under a header that leads back. Neither level keeps state of its own.
 * Presses go up through `onSelect` and `onBack`, and the parent decides which level is drawn.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { SmallButton } from '@/components/composer/actions/SmallButton';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { PickerContent, type PickerContentProps } from './PickerContent';
import type { NewSessionSettingsItem } from './pickerItems';
import { PickerHeading, PickerRow } from './pickerParts';

interface ListProps {
    items: readonly NewSessionSettingsItem[];
    /**
     * Gets the key of the setting to open, not a chosen option.
     */
    onSelect: (key: NewSessionSettingsItem['key']) => void;
}

export function ComposerSettingsContent({ items, onSelect }: ListProps) {
    return (
        <>
            <PickerHeading text={t('settings.title')} />
            {items.map(({ key, label, value, icon }) => (
                <PickerRow
                    key={key}
                    icon={icon}
                    caption={label}
                    label={value}
                    endIcon="chevron-forward"
                    onPress={() => onSelect(key)}
                />
            ))}
        </>
    );
}

/**
 * `title` and `onBack` serve the header, and the rest goes on to `PickerContent`. `searchEnabled`
 * stands after the spread, so a caller's own value for it has no effect and the options never get
 * a search field.
 */
export function ComposerSettingsPickerContent({
    title,
    onBack,
    ...list
}: PickerContentProps & { title: string; onBack: () => void }) {
    return (
        <>
            <View style={styles.header}>
                <SmallButton label={t('common.back')} icon="chevron-back" onPress={onBack} />
                <Text role="heading" numberOfLines={1} style={styles.title}>
                    {title}
                </Text>
            </View>
            <PickerContent {...list} searchEnabled={false} />
        </>
    );
}

const styles = StyleSheet.create((theme) => ({
    header: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 3 },
    title: { ...Typography.default('semiBold'), flex: 1, fontSize: 13, color: theme.colors.textSecondary },
}));
