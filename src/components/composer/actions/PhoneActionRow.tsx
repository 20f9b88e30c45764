/*
 * Lays out the phone's action row: add photo, files, the mode controls, then the one main button,
 * which is all that zen mode leaves. The actions pass through to `PrimaryButton`, and the host
 * doubles as its voice props. An empty view beside the controls measures whether words fit, and
 * that answer changes both the button and the style of the middle part.
 */
import { type ReactNode, type Ref, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { BubblePressable } from '@/components/kit/buttons/BubblePressable';
import { Icon } from '@/components/kit/Icon';
import type { AgentInputProps } from '../agentInputProps';
import {
    MOBILE_COMPOSER_METRICS,
    resolveMobileComposerActionGeometry,
    resolveMobileComposerActionRowGeometry,
    resolveMobileComposerMiddleGeometry,
} from '../composerMetrics';
import { Shaker, type ShakerHandle } from '../popups/Shaker';
import { FileViewerButton } from './FileViewerButton';
import { PrimaryButton } from './PrimaryButton';
import type { ComposerActions } from './useComposerActions';

export interface ActionRowProps {
    host: AgentInputProps;
    actions: ComposerActions;
    /**
     * Goes around the button that stops the agent, which is the main one on the phone and "Stop"
     * in the wide row: `useStop` shakes it when the abort fails.
     */
    stopShaker: Ref<ShakerHandle>;
    /** The controls of the modes. */
    children: ReactNode;
}

export function PhoneActionRow({ host, actions, stopShaker, children }: ActionRowProps) {
    const { zenMode, onFileViewerPress, onPickImages, selectedImages } = host;
    // False until a layout reports a height above 0, so the row starts without words.
    const [hasRoom, setHasRoom] = useState(false);
    // Only the microphone has words. With room but `primary` at 'send' this is false; once
    // `primary` is 'voice' again, the last measurement counts again.
    const hasWords = hasRoom && actions.primary === 'voice';
    return (
        <View style={styles.row}>
            {onPickImages && !zenMode ? (
                <BubblePressable role="button" aria-label="Add photo" style={styles.add} onPress={() => onPickImages()}>
                    <Icon
                        name="add"
                        size={MOBILE_COMPOSER_METRICS.addIconSize}
                        style={!!selectedImages?.length && styles.highlighted}
                    />
                </BubblePressable>
            ) : null}
            {onFileViewerPress && !zenMode ? <FileViewerButton onPress={onFileViewerPress} /> : null}
            <View style={[middle.place, hasWords && middle.placeBesideWords]}>
                <View style={middle.controls}>{zenMode ? null : children}</View>
                <View
                    style={middle.roomForWords}
                    onLayout={({ nativeEvent }) => setHasRoom(nativeEvent.layout.height > 0)}
                />
            </View>
            <Shaker ref={stopShaker}>
                <PrimaryButton actions={actions} blockSend={host.blockSend} voice={host} hasWords={hasWords} />
            </Shaker>
        </View>
    );
}

const middle = resolveMobileComposerMiddleGeometry();

const styles = StyleSheet.create((theme) => ({
    row: resolveMobileComposerActionRowGeometry(),
    add: resolveMobileComposerActionGeometry('icon'),
    highlighted: { color: theme.colors.radio.active },
}));
