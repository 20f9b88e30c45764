import { SystemBars } from 'react-native-edge-to-edge';
import type { SetNavigationButtons } from './navigationButtons.types';

/**
 * Android chooses the look of its buttons only once, by the system's colour scheme, when the window opens. After a
 * change of theme, or with a theme that differs from the system's, a dark page would keep dark buttons on a light
 * strip.
 */
export const setNavigationButtons: SetNavigationButtons = (look) => SystemBars.setStyle({ navigationBar: look });
