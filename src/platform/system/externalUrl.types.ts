/** Props of a `Text`. */
export interface ExternalLinkProps {
    role: 'link';
    onPress?: () => void;
}
