/*
 * Lays out the composer as one column: the popups, the status row and chips, the panel with
 * pictures, field and buttons, and the usage below. The text stays in the field, and its changes
 * and keys reach the suggestions and the buttons through refs, so typing by itself sets no state
 * here. Two heights are measured: that of the column goes to the popups, and that of the status
 * area goes to the host as the offset of the panel.
 */
import { memo, startTransition, useImperativeHandle, useRef, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { layout } from '@/components/kit/dimensions/layout';
import { useLayoutDimensions } from '@/components/kit/dimensions/useLayoutDimensions';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { AnimatedFade } from '@/components/kit/motion/AnimatedFade';
import { Text } from '@/components/kit/Text';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import type { KeyPress } from '@/components/kit/textField/textFieldKeys';
import { ActionRow, type ActionRowHandle } from './actions/ActionRow';
import type { AgentInputProps } from './agentInputProps';
import { ComposerField, ComposerPanel } from './ComposerPanel';
import { COMPOSER_MARGIN, isPhoneComposer } from './composerMetrics';
import { PhoneModeControls, WideModeControls } from './modes/ModeControls';
import { ModeMenu } from './modes/ModeMenu';
import { useComposerMenu } from './modes/useComposerMenu';
import { AgentInputAttachmentStrip } from './pictures/AgentInputAttachmentStrip';
import { Shaker, type ShakerHandle } from './popups/Shaker';
import { AgentInputContextChips } from './status/AgentInputContextChips';
import { AgentInputStatusRow } from './status/AgentInputStatusRow';
import { ComposerUsage } from './status/AgentInputUsageRow';
import { SuggestionLayer, type SuggestionLayerHandle } from './suggestions/SuggestionLayer';

/** The composer under a session. The field keeps its own text; pictures, modes and usage come from the host. */
export const AgentInput = memo((host: AgentInputProps) => {
    const { ref, initialValue, onChangeText, onActionAreaOffsetChange } = host;
    // Follows the current width, so turning a device can switch the layout while the user is
    // typing. The field has to stay mounted through that, since its text is held nowhere else in
    // this component.
    const isPhone = isPhoneComposer(useLayoutDimensions().width);
    // One handle shared by the suggestions, the menu hook, the action row and the host.
    const field = useRef<MultiTextInputHandle>(null);
    const suggestions = useRef<SuggestionLayerHandle>(null);
    const buttons = useRef<ActionRowHandle>(null);
    const panelShaker = useRef<ShakerHandle>(null);
    // Stays 0 until the first layout has been measured, so a popup must cope with 0.
    const [height, setHeight] = useState(0);
    const { openMenu, openComposerMenu, closeComposerMenu } = useComposerMenu(field, isPhone);
    // The host gets the field's own handle. It is read once, after the field has mounted, so the
    // empty list is right only as long as that same field stays mounted; a new one would leave the
    // host with the old handle.
    useImperativeHandle(ref, () => field.current as MultiTextInputHandle, []);

    // Only the popups need the height, and they can wait until the transcript has made room.
    const measured = (column: number) => startTransition(() => setHeight(column + 2 * COMPOSER_MARGIN));
    // The buttons hear of the text before the host does. When an empty field becomes "a",
    // textChanged calls onContent first and onChangeText("a") follows; going on to "ab" reaches
    // only onChangeText, because the field already held a text.
    const changeText = (text: string) => {
        buttons.current?.textChanged(text);
        onChangeText?.(text);
    };
    // The suggestions are asked first, and a key they handle goes no further. An Escape that they
    // take therefore does not also stop the agent. If neither handles the key, or the refs are not
    // set yet, the result is false.
    const pressKey = (press: KeyPress) =>
        !!(suggestions.current?.keyPressed(press) || buttons.current?.keyPressed(press));

    // Leaving the prop out counts as true. It governs both the status area above the panel and the
    // usage below it.
    const showsDetails = host.showStatusDetails !== false;
    // The two layouts use different components, so the controls are mounted anew when the layout
    // switches. Whether a menu is open survives this, because that state is held above them.
    const ModeControls = isPhone ? PhoneModeControls : WideModeControls;
    // The two outer views only have layout styles, so React Native creates no real views for them. A popup that reaches
    // out of a real view would get no touches there, and could not be scrolled.
    return (
        <View style={styles.composer}>
            <View style={styles.column} onLayout={({ nativeEvent }) => measured(nativeEvent.layout.height)}>
                <SuggestionLayer
                    ref={suggestions}
                    field={field}
                    initialText={initialValue}
                    prefixes={host.autocompletePrefixes}
                    fetch={host.autocompleteSuggestions}
                    inset={isPhone ? 8 : 0}
                    composerHeight={height}
                />
                {openMenu ? (
                    <ModeMenu
                        kind={openMenu}
                        modes={host}
                        isPhone={isPhone}
                        composerHeight={height}
                        onClose={closeComposerMenu}
                    />
                ) : null}
                {/*
                  Tells a screen reader that the agent has answered, or waits, even while the visible status row is
                  faded out.
                */}
                <LiveRegion isOutOfSight>
                    {host.connectionStatus ? <Text>{host.connectionStatus.text}</Text> : null}
                </LiveRegion>
                <View
                    onLayout={({ nativeEvent }) =>
                        onActionAreaOffsetChange?.(COMPOSER_MARGIN + nativeEvent.layout.height)
                    }
                >
                    <AnimatedFade visible={showsDetails}>
                        <AgentInputStatusRow connectionStatus={host.connectionStatus} />
                        <AgentInputContextChips
                            machineName={host.machineName}
                            onMachineClick={host.onMachineClick}
                            currentPath={host.currentPath}
                            onPathClick={host.onPathClick}
                        />
                    </AnimatedFade>
                </View>
                <Shaker ref={panelShaker}>
                    <ComposerPanel isPhone={isPhone}>
                        <AgentInputAttachmentStrip
                            images={host.selectedImages ?? []}
                            preparing={host.preparingImages}
                            onRemove={host.onRemoveImage}
                        />
                        <ComposerField
                            ref={field}
                            isPhone={isPhone}
                            minHeight={host.minHeight}
                            isAgentWaiting={host.isAgentWaiting}
                            defaultValue={initialValue}
                            placeholder={host.placeholder}
                            editable={host.editable}
                            onChangeText={changeText}
                            onStateChange={(state) => suggestions.current?.fieldChanged(state)}
                            onKeyPress={pressKey}
                            onBlur={(event) => suggestions.current?.fieldLeft(event)}
                        />
                        <ActionRow ref={buttons} host={host} field={field} panelShaker={panelShaker} isPhone={isPhone}>
                            <ModeControls modes={host} openMenu={openMenu} onOpen={openComposerMenu} />
                        </ActionRow>
                    </ComposerPanel>
                </Shaker>
                <AnimatedFade visible={showsDetails}>
                    <ComposerUsage
                        usageData={host.usageData}
                        alwaysShowContextSize={host.alwaysShowContextSize}
                        sessionStatusUsageLimits={host.sessionStatusUsageLimits}
                    />
                </AnimatedFade>
            </View>
        </View>
    );
});
// The component is an arrow function inside memo and has no name of its own, so developer tools
// need this one.
AgentInput.displayName = 'AgentInput';

/**
 * The vertical padding lies outside the views that are measured, so the code above adds
 * COMPOSER_MARGIN by hand: twice for the full height, once for the offset of the panel. A
 * different padding here would put both numbers out.
 */
const styles = StyleSheet.create({
    composer: { alignItems: 'center', paddingVertical: COMPOSER_MARGIN },
    column: { width: '100%', maxWidth: layout.maxWidth },
});
