/*
 * Draws the message field of a new session and the row of buttons beneath it. The text lives in
 * the draft store, which `PromptInput` reads and writes by itself, while everything else arrives
 * as props. The agent and settings buttons merely ask the parent for a picker and are highlighted
 * while theirs is open. "Send" calls `start`, and the ref to the field serves to move the focus.
 */
import type { RefObject } from 'react';
import { PixelRatio, Pressable, View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { SmallButton } from '@/components/composer/actions/SmallButton';
import { ComposerField, ComposerPanel } from '@/components/composer/ComposerPanel';
import { useLeftOver } from '@/components/kit/decision/useLeftOver';
import { Icon } from '@/components/kit/Icon';
import { HarnessMark } from '@/components/kit/marks/HarnessMark';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import { Typography } from '@/constants/Typography';
import { keepFieldFocus, takeFocusFromButton } from '@/platform/input/keepFieldFocus';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import { t } from '@/text/t';
import type { NewSessionForm } from './form/newSessionForm';
import type { PickerKind } from './pickers/pickerState';

/**
 * `current` is null until the field is mounted, so whoever uses it must allow for that.
 */
type Field = RefObject<MultiTextInputHandle | null>;

/**
 * `canStart`, `isStarting` and `start` come together from `useFormStart`. The first decides
 * whether "Send" can be pressed, the second whether it shows a spinner.
 */
interface Props {
    field: Field;
    harness: NewSessionForm['shownHarness'];
    hasSettings: boolean;
    activePicker: PickerKind | null;
    onPick: (picker: PickerKind) => void;
    canStart: boolean;
    isStarting: boolean;
    start: () => void;
}

/**
 * Holds no state of its own and does not read the text, so typing leaves the buttons alone.
 */
export function NewSessionComposer({
    field,
    harness,
    hasSettings,
    activePicker,
    onPick,
    canStart,
    isStarting,
    start,
}: Props) {
    // The harness mark and the spinner take their colour as a prop and not from a style, so the
    // theme is read here.
    const { colors } = useUnistyles().theme;
    // The form opens by buttons that stand where "Send" comes up, and a picker's list may lie over it.
    const isLeftOver = useLeftOver(activePicker ?? '');
    // The name in the agent button is cut to one line and may shrink, so a long one does not push
    // "Send" out of the row. The view with `keepFieldFocus` wraps "Send" alone. That button is
    // disabled by `canStart`, not by `isStarting`, which merely changes its face and tells screen
    // readers that it is busy.
    return (
        <ComposerPanel isPhone>
            <PromptInput field={field} placeholder={harness.key === 'codex' ? 'Ask Codex' : `Ask ${harness.label}`} />
            <View testID="new-session-actions" style={styles.actions}>
                <Pressable
                    role="button"
                    aria-label={`Agent: ${harness.label}`}
                    aria-expanded={activePicker === 'agent'}
                    style={({ pressed }) => [styles.harness, (pressed || activePicker === 'agent') && styles.open]}
                    onPress={() => onPick('agent')}
                >
                    <HarnessMark
                        harness={harness.key}
                        width={harness.key === 'kez' ? 32 : 14}
                        height={14}
                        color={colors.text}
                    />
                    <Text numberOfLines={1} style={styles.harnessName}>
                        {harness.label}
                    </Text>
                    <Icon name="chevron-down" size={12} style={styles.chevron} />
                </Pressable>
                {hasSettings ? (
                    <SmallButton
                        label={t('settings.title')}
                        icon="settings-outline"
                        aria-expanded={activePicker === 'settings'}
                        isHighlighted={activePicker === 'settings'}
                        onPress={() => onPick('settings')}
                    />
                ) : null}
                <View style={styles.gap} />
                <SmallButton label="Voice input" icon="mic-outline" onPress={() => field.current?.focus()} />
                <View {...keepFieldFocus}>
                    <Pressable
                        role="button"
                        aria-label="Send"
                        aria-busy={isStarting}
                        disabled={!canStart}
                        style={({ pressed }) => [styles.send, (pressed || !canStart) && styles.faded]}
                        onPress={(press) => {
                            // Must come first: a press that was meant for what stood here before
                            // would otherwise start a session, which cannot be taken back from
                            // this button.
                            if (isLeftOver(press)) return;
                            start();
                            // Called after the start and given the field itself, which may be null
                            // if it is not mounted.
                            takeFocusFromButton(field.current);
                        }}
                    >
                        <View style={styles.face}>
                            {isStarting ? (
                                <Spinner label={null} color={colors.text} />
                            ) : (
                                <Icon name="arrow-up" size={20} />
                            )}
                        </View>
                    </Pressable>
                </View>
            </View>
        </ComposerPanel>
    );
}

/** The only view that is drawn again with each keystroke. */
function PromptInput({ field, placeholder }: { field: Field; placeholder: string }) {
    // The selector picks the text alone, so this view follows `input` and not the rest of the
    // draft.
    const input = useNewSessionDraft((draft) => draft.input);
    const setInput = useNewSessionDraft((draft) => draft.setInput);
    // The field is controlled: it shows what the draft holds, and each change goes straight back
    // there. Text that is set in the draft from elsewhere therefore appears here too.
    return <ComposerField ref={field} isPhone placeholder={placeholder} value={input} onChangeText={setInput} />;
}

/**
 * `gap` takes the free width and so pushes the last two buttons to the right. The agent button may
 * be wider when the system's letters are larger: at a font scale of 1.5 its limit is 132 × 1.5 =
 * 198. `face` lets touches pass, so they land on the "Send" button and not on the icon or spinner
 * in it. A radius of 22 is half of 44, which makes "Send" a circle.
 */
const styles = StyleSheet.create((theme) => ({
    actions: { flexDirection: 'row', alignItems: 'center' },
    gap: { flex: 1 },
    face: { pointerEvents: 'none' },
    harness: {
        flexDirection: 'row',
        alignItems: 'center',
        gap: 6,
        flexShrink: 1,
        maxWidth: 132 * PixelRatio.getFontScale(),
        height: 44,
        paddingHorizontal: 9,
        borderRadius: 22,
    },
    open: { backgroundColor: theme.colors.surfaceHighest },
    harnessName: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 13, color: theme.colors.text },
    chevron: { color: theme.colors.textSecondary },
    send: {
        width: 44,
        height: 44,
        alignItems: 'center',
        justifyContent: 'center',
        borderRadius: 22,
        backgroundColor: theme.colors.surfaceHighest,
    },
    faded: { opacity: 0.56 },
}));
