import { useUnistyles } from 'react-native-unistyles';
import { Halo } from './Halo';
import type { HaloProps } from './Halo.types';

/** Blurs the page behind a floating card and a little around it. Put it into the card as its first child. */
export function LocalBlurHalo(props: Partial<HaloProps>) {
    const { dark } = useUnistyles().theme;
    const dimColor = dark ? 'rgba(0, 0, 0, 0.10)' : 'rgba(255, 255, 255, 0.08)';
    return <Halo blurIntensity={34} borderRadius={30} expansion={14} dimColor={dimColor} {...props} />;
}
