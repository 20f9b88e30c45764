/*
 * Dragging takes the left button, by the gesture library's own constant.
 */
import { MouseButton } from 'react-native-gesture-handler';
import type { Mouse } from './mouse.types';

export const mouse: Mouse = { dragButtons: MouseButton.LEFT };
