import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useRowsPlacedWith } from '@/components/kit/list/useRowsPlacedWith';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { useRoomAboveAnswers } from '../prompts/useRoomAboveAnswers';
import { CardWords } from './CardHeader';
import type { CardLook } from './cardLook';
import { CARD_INSET } from './ToolSectionView';

interface Props {
    tool: ToolCall;
    look: CardLook;
    /** How far below the card's upper edge its answers begin. */
    contentEnd: number;
}

/**
 * Repeats the card's header above its answers, where the content is too long for header and answers to be seen
 * together.
 */
export function AskedAgain({ tool, look, contentEnd }: Props) {
    const isShown = contentEnd > useRoomAboveAnswers();
    useRowsPlacedWith(isShown);
    if (!isShown) return null;
    return (
        <View aria-hidden testID="asked-again" style={styles.words}>
            <CardWords tool={tool} look={look} />
        </View>
    );
}

const styles = StyleSheet.create({ words: { paddingTop: 8, paddingHorizontal: CARD_INSET } });
