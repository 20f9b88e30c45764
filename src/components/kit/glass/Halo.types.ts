export interface HaloProps {
    blurIntensity: number;
    /** The card's own. */
    borderRadius: number;
    dimColor: string;
    /** How far the glow goes beyond the card. */
    expansion: number;
}
