/*
 * The address carries just an id for the text, which may be missing.
 */
import { useLocalSearchParams } from 'expo-router';
import { TextSelection } from '@/components/markdown/TextSelection';

export default function TextSelectionScreen() {
    const { textId } = useLocalSearchParams<{ textId?: string }>();
    return <TextSelection textId={textId} />;
}
