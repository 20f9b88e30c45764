/** Inputs of a text view. */
export interface ExternalLinkProps {
    role: 'link';
    onPress?: () => void;
}
