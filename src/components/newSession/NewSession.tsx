/*
 * Lays out the screen on which a session is prepared and started: the header, the panel for the
 * place of work, the composer and, when one is open, a picker above them. The form hooks supply
 * the choices and the means to start, and `usePicker` holds which picker is open. Both the panel
 * and the composer ask for pickers through callbacks, so there is one active picker for the whole
 * screen. The measured heights of panel and composer go to the popup together with the keyboard's
 * inset.
 */
import { router } from 'expo-router';
import { useRef, useState } from 'react';
import { type LayoutChangeEvent, Pressable, ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { BlurStage } from '@/components/kit/glass/Blur';
import { Header } from '@/components/kit/header/Header';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { Text } from '@/components/kit/Text';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import { useIsSidebarShown } from '@/components/shell/useIsSidebarShown';
import { Typography } from '@/constants/Typography';
import { useHasNoComputer } from '@/hooks/machine/useHasNoComputer';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { keyboard } from '@/platform/input/keyboard';
import { useSafeArea } from '@/platform/screen/safeArea';
import { t } from '@/text/t';
import { ConfigPanel } from './ConfigPanel';
import { useFormStart } from './form/useFormStart';
import { useNewSessionForm } from './form/useNewSessionForm';
import { useWorktreeChoice } from './form/useWorktreeChoice';
import { NewSessionComposer } from './NewSessionComposer';
import { PickerPopup } from './pickers/PickerPopup';
import { getSettingsItems } from './pickers/pickerItems';
import { NEW_SESSION_PICKER_LAYERS as layers, type PickerKind } from './pickers/pickerState';
import { usePicker } from './pickers/usePicker';

/**
 * Rounded, so that layouts of 97.6 and 98.2 both give 98. React skips an update to an equal
 * number, which spares drawing the screen again for a fraction of a point.
 */
const heightOf = ({ nativeEvent }: LayoutChangeEvent) => Math.round(nativeEvent.layout.height);

/** Computer, folder, worktree and harness of the next session, and its first message. All of it lives in the draft. */
export function NewSession({ startsByItself }: { startsByItself: boolean }) {
    // The order follows the data: the worktree choice needs the form, and the start needs both.
    const form = useNewSessionForm();
    const worktree = useWorktreeChoice(form);
    const starting = useFormStart(form, worktree.selection, startsByItself);
    const field = useRef<MultiTextInputHandle>(null);
    // The first callback takes the focus from the message field. The second acts for the worktree
    // picker alone and refreshes its choice.
    const { activePicker, toggle, close } = usePicker(
        () => field.current?.blur(),
        (picker) => picker === 'worktree' && worktree.refresh(),
    );
    const hasNoComputer = useHasNoComputer();
    // Used by the panel, whose computer row may have nothing to list. With an empty list the press
    // leads to the settings if `hasNoComputer` holds, and otherwise does nothing. The composer
    // gets `toggle` directly, since it asks for the agent and the settings, which need no such
    // check.
    const pick = (picker: PickerKind) => {
        if (picker !== 'machine' || form.computers.length > 0) toggle(picker);
        // A computer is paired in the settings.
        else if (hasNoComputer) router.navigate('/settings');
    };
    // For a touch outside the controls: both keyboard and picker go. The backdrop calls `close`
    // alone.
    const putAway = () => {
        keyboard.dismiss();
        close();
    };

    // These hold until the first layout reports the real heights.
    const [composerHeight, setComposerHeight] = useState(98);
    const [panelHeight, setPanelHeight] = useState(0);
    const safeArea = useSafeArea();
    const lift = useKeyboardInset();
    const around = { windowHeight: useLayoutDimensions().height, safeArea, lift, composerHeight, panelHeight };
    // The key mounts a new popup for each kind, so nothing that one picker remembers is carried
    // over into the next.
    const popup = activePicker && (
        <PickerPopup key={activePicker} picker={activePicker} onClose={close} {...{ form, worktree, around }} />
    );
    // The padding is at least 12. With a safe area of 34 and no keyboard it is 34; with a lift of
    // 300 it is 34 + 300 + 8 = 342. Since `keyboardShouldPersistTaps` lets taps through without
    // closing the keyboard, the empty part above the panel is a button that puts things away. It
    // is hidden from screen readers and from the focus order. The settings button shows only if
    // the harness has items for it.
    return (
        <BlurStage over={popup}>
            <View style={[styles.page, { paddingBottom: Math.max(12, safeArea.bottom + lift + (lift > 0 ? 8 : 0)) }]}>
                <NewSessionHeader />
                <ScrollView
                    keyboardShouldPersistTaps="always"
                    style={styles.config}
                    contentContainerStyle={styles.configContent}
                    onScrollBeginDrag={putAway}
                >
                    <Pressable accessible={false} focusable={false} style={styles.emptyPart} onPress={putAway} />
                    <View style={styles.column} onLayout={(event) => setPanelHeight(heightOf(event))}>
                        <ConfigPanel form={form} worktree={worktree} onPick={pick} onResize={close} />
                    </View>
                </ScrollView>
                <View style={[styles.column, styles.composer]} onLayout={(event) => setComposerHeight(heightOf(event))}>
                    <NewSessionComposer
                        field={field}
                        harness={form.shownHarness}
                        hasSettings={getSettingsItems(form.harness, form.modes).length > 0}
                        activePicker={activePicker}
                        onPick={toggle}
                        {...starting}
                    />
                </View>
                {activePicker ? (
                    <Pressable role="button" aria-label={t('common.cancel')} style={styles.backdrop} onPress={close} />
                ) : null}
            </View>
        </BlurStage>
    );
}

/**
 * The way back is left out while the sidebar is shown.
 */
function NewSessionHeader() {
    const back = () => <HeaderButton icon="chevron-back" label={t('common.back')} onPress={() => router.back()} />;
    const title = (
        <Text role="heading" numberOfLines={1} style={styles.title}>
            {t('newSession.title')}
        </Text>
    );
    return (
        <Header
            title={title}
            headerLeft={useIsSidebarShown() ? undefined : back}
            headerTransparent
            headerShadowVisible={false}
        />
    );
}

/**
 * The layers come from `pickerState`, so that the pickers and this page agree on what lies above
 * what. `configContent` grows to fill the scroll view and `emptyPart` takes what is left over,
 * which keeps the panel down beside the composer.
 */
const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    title: { ...Typography.default('semiBold'), fontSize: 16, color: theme.colors.header.tint },
    config: { flex: 1, zIndex: layers.config },
    configContent: { flexGrow: 1, paddingBottom: 12 },
    emptyPart: { flexGrow: 1, _web: { cursor: 'auto' } },
    column: { alignSelf: 'center', width: '100%', maxWidth: layout.maxWidth, paddingHorizontal: 12 },
    composer: { zIndex: layers.composer },
    backdrop: { ...StyleSheet.absoluteFill, zIndex: layers.backdrop },
}));
