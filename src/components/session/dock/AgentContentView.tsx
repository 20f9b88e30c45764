import { type ReactNode, useLayoutEffect } from 'react';
import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { BlurStage } from '@/components/kit/glass/Blur';
import { useKeyboardInset } from '@/hooks/useKeyboardInset';
import { AboveKeyboard } from '@/platform/input/aboveKeyboard';
import { useSafeArea } from '@/platform/screen/safeArea';
import { DockScrim } from './DockScrim';
import { useWholeMeasure } from './useWholeMeasure';

interface AgentContentViewProps {
    content?: ReactNode;
    /** Shown in the middle between header and input. */
    placeholder?: ReactNode;
    input: ReactNode;
    /** The content continues behind the input. */
    floatingDock?: boolean;
    /** How much of this view the header covers. */
    coveredTop?: number;
    /** Called with the height of the content that input and keyboard cover. */
    onDockInsetChange?: (inset: number) => void;
}

/**
 * Fills the screen down to its lower edge. The input has the same place in the tree whether it floats or not, so that
 * it keeps its text and focus when the phone is turned.
 */
export function AgentContentView(props: AgentContentViewProps) {
    const { content, placeholder, input, floatingDock = false, coveredTop = 0, onDockInsetChange } = props;
    const [inputHeight, measureInput] = useWholeMeasure();
    const safeBottom = useSafeArea().bottom;
    const inputTop = inputHeight + useKeyboardInset() + safeBottom;
    const dockInset = floatingDock ? inputTop : 0;
    useLayoutEffect(() => onDockInsetChange?.(dockInset), [onDockInsetChange, dockInset]);

    const dock = (
        <AboveKeyboard>
            <View style={styles.input} onLayout={({ nativeEvent }) => measureInput(nativeEvent.layout.height)}>
                {floatingDock ? <DockScrim below={safeBottom} /> : null}
                {input}
            </View>
        </AboveKeyboard>
    );
    return (
        <View style={styles.fill}>
            <BlurStage over={dock}>
                <View style={[styles.fill, { marginBottom: floatingDock ? 0 : inputTop }]}>{content}</View>
                {placeholder ? (
                    <ScrollView
                        tabIndex={0}
                        style={[styles.placeholder, { top: coveredTop, bottom: inputTop }]}
                        contentContainerStyle={styles.centred}
                        keyboardShouldPersistTaps="handled"
                        overScrollMode="never"
                    >
                        {placeholder}
                    </ScrollView>
                ) : null}
            </BlurStage>
        </View>
    );
}

const styles = StyleSheet.create({
    fill: { flex: 1 },
    input: { pointerEvents: 'box-none', _web: { pointerEvents: 'none' } },
    placeholder: { position: 'absolute', left: 0, right: 0 },
    centred: { flexGrow: 1, alignItems: 'center', justifyContent: 'center' },
});
