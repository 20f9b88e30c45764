import type { ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { useDecision } from '@/components/kit/decision/useDecision';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { useHoldInside } from './holdAround';

/** An answer that the agent offers: its title goes back exactly as the agent wrote it. */
export type OptionPress = (option: { title: string }) => void;

/** How far the touch area reaches into the gap to each neighbour. With it a button is as tall as a thumb needs. */
const REACH = 4;

interface Props {
    items: string[];
    selectable: boolean;
    onOptionPress?: OptionPress;
}

export function MarkdownOptions({ items, selectable, onOptionPress }: Props) {
    return (
        <View style={styles.options}>
            {items.map((title, index) => (
                <Option
                    // biome-ignore lint/suspicious/noArrayIndexKey: two options may read the same
                    key={index}
                    title={title}
                    selectable={selectable}
                    onOptionPress={onOptionPress}
                />
            ))}
        </View>
    );
}

function Option({ title, selectable, onOptionPress }: Omit<Props, 'items'> & { title: string }) {
    const label = (
        <Text selectable={selectable} style={styles.label}>
            {markTurningSigns(title)}
        </Text>
    );
    if (!onOptionPress) return <View style={styles.box}>{label}</View>;
    return (
        <Answer title={title} selectable={selectable} onPress={() => onOptionPress({ title })}>
            {label}
        </Answer>
    );
}

interface AnswerProps {
    title: string;
    selectable: boolean;
    onPress: () => void;
    children: ReactNode;
}

function Answer({ title, selectable, onPress, children }: AnswerProps) {
    const { isNew, whenMeant } = useDecision(title);
    return (
        <Pressable
            role="button"
            // For a phone's screen reader a selectable text is an element of its own, and not the button's name.
            aria-label={markTurningSigns(title)}
            disabled={isNew}
            hitSlop={REACH}
            style={({ pressed }) => [styles.button, pressed && styles.pressed]}
            onPress={whenMeant(onPress)}
            {...useHoldInside(selectable)}
        >
            {children}
        </Pressable>
    );
}

const styles = StyleSheet.create((theme) => ({
    options: { marginVertical: 8, gap: 8 },
    button: {
        paddingHorizontal: 12,
        paddingVertical: 8,
        borderRadius: 12,
        backgroundColor: theme.colors.surfaceHighest,
        ...touchMargin(REACH),
    },
    pressed: { opacity: 0.7 },
    box: {
        paddingHorizontal: 16,
        paddingVertical: 14,
        borderWidth: StyleSheet.hairlineWidth,
        borderRadius: 18,
        borderColor: theme.colors.divider,
        backgroundColor: theme.colors.surface,
    },
    label: { ...Typography.default(), fontSize: 16, lineHeight: 24, color: theme.colors.text },
}));
