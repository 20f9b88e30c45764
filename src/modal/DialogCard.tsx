import { type ReactNode, useId } from 'react';
import { Pressable, ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useDecision } from '@/components/kit/decision/useDecision';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { DIALOG_TITLE_ID } from './dialogTitle';
import type { AlertButton } from './modalTypes';

interface Props {
    title: string;
    message?: string;
    /** A field under the message. */
    children?: ReactNode;
    buttons: AlertButton[];
}

/** The card of the app's own alerts and questions. Up to two buttons share a row, more stand below each other. */
export function DialogCard({ title, message, children, buttons }: Props) {
    const isStacked = buttons.length > 2;
    const messageId = useId();
    const buttonViews = buttons.map((button, index) => (
        <DialogButton
            // biome-ignore lint/suspicious/noArrayIndexKey: the buttons of a dialog never change
            key={index}
            button={button}
            isStacked={isStacked}
            isFirst={index === 0}
        />
    ));
    return (
        <MobileGlassSurface
            role="alertdialog"
            aria-labelledby={DIALOG_TITLE_ID}
            // Only the browser knows this: it reads the message out together with the title.
            {...{ 'aria-describedby': messageId }}
            nativeEffect
            style={styles.card}
        >
            <ScrollView style={styles.scroll} keyboardShouldPersistTaps="handled">
                <View style={styles.content}>
                    <Text id={DIALOG_TITLE_ID} role="heading" style={styles.title}>
                        {title}
                    </Text>
                    {message ? (
                        <Text id={messageId} style={styles.message}>
                            {message}
                        </Text>
                    ) : null}
                </View>
                {isStacked ? buttonViews : null}
            </ScrollView>
            {/* Above a phone's keyboard there may be no room for both: the message scrolls away, and the field stays. */}
            {children ? <View style={styles.field}>{children}</View> : null}
            {isStacked ? null : <View style={styles.row}>{buttonViews}</View>}
        </MobileGlassSurface>
    );
}

function DialogButton(props: { button: AlertButton; isStacked: boolean; isFirst: boolean }) {
    const { button, isStacked, isFirst } = props;
    // A dialog may come up under a finger that is about to tap a second time.
    const { isNew, whenMeant } = useDecision(button.text);
    const isDestructive = button.style === 'destructive';
    const press = () => button.onPress?.();
    return (
        <Pressable
            role="button"
            disabled={isDestructive && isNew}
            style={({ pressed }) => [
                styles.button,
                isStacked ? styles.lineAbove : styles.share,
                !isStacked && !isFirst && styles.lineBefore,
                pressed && styles.pressed,
            ]}
            onPress={isDestructive ? whenMeant(press) : press}
        >
            <Text style={[styles.label, styles[button.style ?? 'default']]}>{button.text}</Text>
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    card: {
        width: 270,
        flexShrink: 1,
        borderRadius: 14,
        overflow: 'hidden',
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: theme.colors.glass.border,
        backgroundColor: theme.colors.glass.backgroundStrong,
        shadowColor: theme.colors.shadow.color,
        shadowOffset: { width: 0, height: 2 },
        shadowOpacity: 0.25,
        shadowRadius: 4,
        elevation: 5,
    },
    scroll: { flexGrow: 0, flexShrink: 1 },
    content: { paddingHorizontal: 16, paddingTop: 20, paddingBottom: 16 },
    field: { paddingHorizontal: 16, paddingBottom: 16 },
    title: {
        ...Typography.default('semiBold'),
        marginBottom: 4,
        fontSize: 17,
        textAlign: 'center',
        color: theme.colors.text,
    },
    message: { marginTop: 4, fontSize: 13, lineHeight: 18, textAlign: 'center', color: theme.colors.text },
    row: { flexDirection: 'row', borderTopWidth: 1, borderTopColor: theme.colors.divider },
    button: {
        minHeight: 44,
        alignItems: 'center',
        justifyContent: 'center',
        paddingVertical: 11,
        paddingHorizontal: 8,
        // The focus ring lies inside the button, because the card would cut it off outside.
        _web: { outlineOffset: -7 },
    },
    share: { flex: 1 },
    lineAbove: { borderTopWidth: 1, borderTopColor: theme.colors.divider },
    lineBefore: { borderLeftWidth: 1, borderLeftColor: theme.colors.divider },
    pressed: { backgroundColor: theme.colors.divider },
    label: { ...Typography.default('semiBold'), fontSize: 17, textAlign: 'center', color: theme.colors.textLink },
    default: {},
    cancel: { ...Typography.default(), fontWeight: '400' },
    destructive: { color: theme.colors.textDestructive },
}));
