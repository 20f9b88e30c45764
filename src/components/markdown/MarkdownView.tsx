import { router } from 'expo-router';
import { memo, type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { Gesture, GestureDetector } from 'react-native-gesture-handler';
import { StyleSheet } from 'react-native-unistyles';
import { InPortions } from '@/components/kit/InPortions';
import { Modal } from '@/modal/Modal';
import { useLocalSetting } from '@/sync/storage/hooks/accountHooks';
import { storeTempText } from '@/sync/storage/persistence';
import { blockWeight } from './blockWeight';
import { MarkdownBlockView } from './MarkdownBlockView';
import type { OptionPress } from './MarkdownOptions';
import { createMarkdownReader } from './markdownReader';
import type { MarkdownBlock } from './markdownTypes';

interface MarkdownViewProps {
    markdown: string;
    /** The message that the text belongs to. While the id stays the same, only the end of a growing text is parsed. */
    messageId?: string;
    sessionId?: string;
    /** Makes the offered answers buttons. */
    onOptionPress?: OptionPress;
    /** When false, the offered answers are plain text, because the reader has other answers to choose from. */
    offersAnswers?: boolean;
    /** The owner has a copy gesture of its own: this view then offers none. */
    externalCopyHandler?: boolean;
}

export const MarkdownView = memo((props: MarkdownViewProps) => {
    const { markdown, messageId, onOptionPress, offersAnswers = true, externalCopyHandler = false } = props;
    const copiesOnHold = useLocalSetting('markdownCopyV2');
    const [read] = useState(createMarkdownReader);
    const selectable = !copiesOnHold && !externalCopyHandler;
    const blocks = read(markdown, messageId);
    const column = (
        <View style={styles.column}>
            <InPortions
                count={blocks.length}
                weightOf={(index) => blockWeight(blocks[index]!)}
                renderRow={(index) => {
                    const block = offersAnswers ? blocks[index]! : withoutOptions(blocks[index]!);
                    return (
                        <MarkdownBlockView
                            key={scrollsSideways(block) ? `${messageId} ${index}` : index}
                            block={block}
                            selectable={selectable}
                            onOptionPress={block.type === 'options' ? onOptionPress : undefined}
                        />
                    );
                }}
            />
        </View>
    );
    return copiesOnHold && !externalCopyHandler ? <HoldToSelect text={markdown}>{column}</HoldToSelect> : column;
});

/**
 * Whether the block can be scrolled sideways. The list reuses the blocks' views for other messages, and a view that was
 * scrolled would keep its offset there. So the key of such a block names its message too.
 */
const scrollsSideways = ({ type }: MarkdownBlock): boolean => type === 'code-block' || type === 'table';

const withoutOptions = (block: MarkdownBlock): MarkdownBlock =>
    block.type === 'options'
        ? { type: 'text', content: [{ styles: [], text: block.items.join('\n'), url: null }] }
        : block;

function openTextSelection(text: string): void {
    try {
        router.push(`/text-selection?textId=${storeTempText(text)}`);
    } catch (error) {
        console.error('Error storing text for selection:', error);
        Modal.alert('Error', 'Failed to open text selection. Please try again.');
    }
}

function HoldToSelect({ text, children }: { text: string; children: ReactNode }) {
    const hold = Gesture.LongPress()
        .minDuration(500)
        .runOnJS(true)
        .onStart(() => openTextSelection(text));
    return (
        <GestureDetector gesture={hold}>
            <View style={styles.column}>{children}</View>
        </GestureDetector>
    );
}

const styles = StyleSheet.create({
    column: { width: '100%' },
});
