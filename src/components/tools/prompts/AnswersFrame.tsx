import { type ReactNode, use, useLayoutEffect, useState } from 'react';
import { type LayoutChangeEvent, PixelRatio, ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useStore } from 'zustand';
import { useIsTablet } from '@/components/kit/dimensions/useLayoutDimensions';
import { type AnswerForm, type FormHeights, fittingForm } from './answerForms';
import { BELOW_ANSWERS, NOT_MEASURED, OpenHeightContext } from './openHeight';

interface Props {
    /** The request still waits for an answer. Once it is decided, the arrangement of the answers no longer changes. */
    isOpen: boolean;
    /** Called with the height of the answers, including their margins. */
    onMeasured?: (height: number) => void;
    children: ReactNode;
}

/** The margin above and below the answers. The lower forms are used where every point of height counts. */
const MARGIN = { column: 6, rows: 2, strip: 2 };

/**
 * Arranges the answers so that the request above them stays in sight, even if the keyboard leaves the list little
 * height.
 */
export function AnswersFrame({ isOpen, onMeasured, children }: Props) {
    const isTablet = useIsTablet();
    const letters = PixelRatio.getFontScale();
    const [{ heights }, setMeasured] = useState<{ width: number; heights: FormHeights }>({
        width: 0,
        heights: {},
    });
    const [kept, keep] = useState<AnswerForm>('column');
    const fitting = useStore(isOpen ? use(OpenHeightContext) : NOT_MEASURED, (height) =>
        height === null ? null : fittingForm(heights, height - BELOW_ANSWERS, letters),
    );
    const form = fitting ?? kept;
    if (form !== kept) keep(form);

    const measured = ({ nativeEvent: { layout } }: LayoutChangeEvent) =>
        setMeasured((held) => ({
            width: layout.width,
            heights: { ...(layout.width === held.width && held.heights), [form]: layout.height + 2 * MARGIN[form] },
        }));
    const height = heights[form];
    useLayoutEffect(() => {
        if (height !== undefined) onMeasured?.(height);
    }, [height, onMeasured]);
    return (
        <View
            // A new view for each form: a late `onLayout` of the previous form would otherwise count as the height of
            // this one.
            key={form}
            testID="permission-prompt"
            style={[
                styles.answers,
                { marginVertical: MARGIN[form] },
                isTablet && styles.atTheEnd,
                form === 'rows' && styles.rows,
            ]}
            onLayout={isOpen ? measured : undefined}
        >
            {form === 'strip' ? (
                <ScrollView
                    horizontal
                    keyboardShouldPersistTaps="handled"
                    showsHorizontalScrollIndicator={false}
                    style={styles.strip}
                    contentContainerStyle={styles.inStrip}
                >
                    {children}
                </ScrollView>
            ) : (
                children
            )}
        </View>
    );
}

const styles = StyleSheet.create({
    // The padding leaves room for the ring around a button and for its `hitSlop`.
    answers: { gap: 7, paddingVertical: 3, paddingHorizontal: 8 },
    atTheEnd: { alignItems: 'flex-end', justifyContent: 'flex-end' },
    rows: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'stretch' },
    strip: { maxWidth: '100%', marginVertical: -3, marginHorizontal: -8 },
    inStrip: { gap: 7, paddingVertical: 3, paddingHorizontal: 8 },
});
