import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { useBriefly } from '@/hooks/useBriefly';
import { t } from '@/text/t';
import { copyMessage } from './copyMessage';

const COPIED_MS = 1500;

export function MessageCopyButton({ text }: { text: string }) {
    const [isCopied, showCopied] = useBriefly(COPIED_MS);
    const copy = async () => {
        if (await copyMessage(text)) showCopied();
    };
    // The button reaches further to the left than the text above it. A browser marks up to what is nearest to the mouse:
    // without the view around the button, that would be the button for whoever marks the last line from its end and lets
    // go beside its start.
    return (
        <View>
            <Pressable
                role="button"
                aria-label={isCopied ? t('common.copied') : t('common.copy')}
                style={({ pressed }) => [styles.button, pressed && styles.pressed]}
                onPress={copy}
            >
                <Icon name={isCopied ? 'checkmark' : 'copy-outline'} size={16} style={styles.icon} />
            </Pressable>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    // The padding gives a thumb enough room. The negative margins keep this room within the row: on the phone, nothing
    // outside of its row gets touches.
    button: { alignSelf: 'flex-start', padding: 14, paddingRight: 20, marginLeft: -14, marginVertical: -8 },
    pressed: { opacity: 0.5 },
    icon: { color: theme.colors.textSecondary },
}));
