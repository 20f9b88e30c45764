import { SystemBars } from 'react-native-edge-to-edge';
import type { SetNavigationButtons } from './navigationButtons.types';

/**
 * The system looks at the colour scheme only once, when the window opens. Later, or with a theme that differs from the
 * system's, it would keep a light strip behind dark buttons under a dark page.
 */
export const setNavigationButtons: SetNavigationButtons = (look) => SystemBars.setStyle({ navigationBar: look });
