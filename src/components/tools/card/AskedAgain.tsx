import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { useRoomAboveAnswers } from '../prompts/useRoomAboveAnswers';
import { CardWords } from './CardHeader';
import type { CardLook } from './cardLook';
import { CARD_INSET } from './ToolSectionView';

const HEADER_HEIGHT = 50;

interface Props {
    tool: ToolCall;
    look: CardLook;
    /** Of what stands between the card's header and its answers. */
    contentHeight: number;
}

/** The words of a card's header once more, above its answers, where a long content keeps the two from being seen together. */
export function AskedAgain({ tool, look, contentHeight }: Props) {
    if (contentHeight + HEADER_HEIGHT <= useRoomAboveAnswers()) return null;
    return (
        <View aria-hidden testID="asked-again" style={styles.words}>
            <CardWords tool={tool} look={look} />
        </View>
    );
}

const styles = StyleSheet.create({ words: { paddingTop: 8, paddingHorizontal: CARD_INSET } });
