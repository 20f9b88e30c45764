/*
 * Draws a search field on a glass surface and passes its text to `onChange` after each edit. The
 * input is uncontrolled, so a new `text` does not change a field that is already mounted. A parent
 * that wants other words in it must mount a new field, for instance by giving it another `key`.
 */
import { TextInput } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { Icon } from '@/components/kit/Icon';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';

/**
 * The field keeps its own text, so that no letter is lost while the list is slow to render. `text` is only its first
 * text.
 */
export function FileSearchField({ text, onChange }: { text?: string; onChange: (query: string) => void }) {
    const { colors } = useUnistyles().theme;
    return (
        <MobileGlassSurface style={styles.field}>
            <Icon font="Octicons" name="search" size={16} style={styles.icon} />
            <TextInput
                disableFullscreenUI
                aria-label={t('files.searchPlaceholder')}
                placeholder={t('files.searchPlaceholder')}
                placeholderTextColor={colors.input.placeholder}
                autoCapitalize="none"
                autoCorrect={false}
                enterKeyHint="search"
                defaultValue={text}
                onChangeText={onChange}
                style={styles.input}
            />
        </MobileGlassSurface>
    );
}

/**
 * The icon lies over the input. It begins at 14 and is 16 wide, so it ends at 30, and the input's
 * left padding of 40 keeps the text 10 clear of it. Without `pointerEvents: 'none'`, the icon
 * would catch taps meant for the input.
 */
const styles = StyleSheet.create((theme) => ({
    field: {
        justifyContent: 'center',
        margin: 12,
        borderRadius: 14,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.glass.divider,
    },
    icon: { position: 'absolute', left: 14, color: theme.colors.textSecondary, pointerEvents: 'none' },
    input: {
        ...Typography.default(),
        minHeight: 44,
        paddingLeft: 40,
        paddingRight: 14,
        borderRadius: 14,
        fontSize: 16,
        color: theme.colors.text,
    },
}));
