/*
 * Offers the colors for the user's message bubbles in a drop-down, each with a miniature bubble
 * beside its name. The stored value is normalized first, and that result drives the header text,
 * the header icon, the sample and the check mark. Colors are resolved for the current light or
 * dark theme while rendering, so just the color's name is stored. The parent owns the open state.
 */
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { ChoiceItem } from '@/components/kit/list/ChoiceItem';
import { useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import {
    normalizeUserMessageBubbleColor,
    resolveUserMessageBubbleColor,
    resolveUserMessageBubbleGlassColor,
    USER_MESSAGE_BUBBLE_COLORS,
    type UserMessageBubbleColor,
} from '@/sync/storage/settings/userMessageBubbleColors';
import { t } from '@/text/t';
import { DropDown } from '../DropDown';

const labelOf = (color: UserMessageBubbleColor) => t(`settingsAppearance.userMessageBubbleColorOptions.${color}`);

export function BubbleColorRows({ isOpen, onToggle }: { isOpen: boolean; onToggle: () => void }) {
    // Passed on to the samples too, so that BubbleSample needs no theme hook of its own for each
    // row.
    const { dark } = useUnistyles().theme;
    const [stored, setColor] = useSettingMutable('userMessageBubbleColor');
    const chosen = normalizeUserMessageBubbleColor(stored);
    // Tints the header icon, which therefore changes with the choice as well as with the theme.
    const { indicator } = resolveUserMessageBubbleColor(chosen, dark);
    return (
        <DropDown
            title={t('settingsAppearance.userMessageBubbleColor')}
            subtitle={t('settingsAppearance.userMessageBubbleColorDescription')}
            icon={<Icon name="chatbubble-ellipses-outline" size={26} style={{ color: indicator }} />}
            value={labelOf(chosen)}
            sample={<BubbleSample color={chosen} dark={dark} />}
            isOpen={isOpen}
            onToggle={onToggle}
        >
            {USER_MESSAGE_BUBBLE_COLORS.map((color) => (
                <ChoiceItem
                    key={color}
                    title={labelOf(color)}
                    icon={<BubbleSample color={color} dark={dark} />}
                    style={styles.option}
                    checked={color === chosen}
                    onPress={() => {
                        setColor(color);
                        // Toggles the parent's state, which is open here, so picking a color also
                        // folds the list.
                        onToggle();
                    }}
                />
            ))}
        </DropDown>
    );
}

/**
 * Draws a bubble from two layers: the background and border outside, the tint over the whole
 * inside. Two short bars in the indicator color stand in for text, aligned to the right.
 */
function BubbleSample({ color, dark }: { color: UserMessageBubbleColor; dark: boolean }) {
    const { background, border, tint } = resolveUserMessageBubbleGlassColor(color, dark);
    const { indicator } = resolveUserMessageBubbleColor(color, dark);
    return (
        <View style={[styles.bubble, { backgroundColor: background, borderColor: border }]}>
            <View style={[styles.lines, { backgroundColor: tint }]}>
                <View style={[styles.line, { width: 12, backgroundColor: indicator }]} />
                <View style={[styles.line, { width: 20, backgroundColor: indicator }]} />
            </View>
        </View>
    );
}

/**
 * The sizes depend on each other. Of the bubble's width of 36, the border takes 2 and the padding
 * 14, which leaves 20, exactly the longer bar. A wider bar or more padding needs a wider bubble,
 * or the bar no longer fits between the paddings.
 */
const styles = StyleSheet.create({
    option: { minHeight: 48, paddingVertical: 8 },
    bubble: { width: 36, height: 24, overflow: 'hidden', borderRadius: 10, borderWidth: 1 },
    lines: { flex: 1, alignItems: 'flex-end', justifyContent: 'center', gap: 3, paddingHorizontal: 7 },
    line: { height: 2, borderRadius: 1 },
});
