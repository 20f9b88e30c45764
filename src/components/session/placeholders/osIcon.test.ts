/*
 * Checks the icon for each system, in mixed case too, and the fallback without a name.
 */
import { expect, it } from 'vitest';
import { getOSIcon } from './osIcon';

it.each([
    ['Darwin', 'laptop-outline'],
    ['win32', 'desktop-outline'],
    ['linux', 'terminal-outline'],
    [undefined, 'hardware-chip-outline'],
])('%s has the icon %s', (os, icon) => expect(getOSIcon(os)).toBe(icon));
