import { TextSelection } from '@/components/session/TextSelection';

export default function TextSelectionScreen() {
    return <TextSelection />;
}
