export interface HaloProps {
    blurIntensity: number;
    /** The same as the card's. */
    borderRadius: number;
    dimColor: string;
    /** How far the glow goes beyond the card. */
    expansion: number;
}
