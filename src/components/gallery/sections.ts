import type { ComponentType } from 'react';
import { TypeSection } from './TypeSection';

/** What the gallery shows, in this order: a section shows the parts of one area in every state they have. */
export const sections: readonly { name: string; Section: ComponentType }[] = [{ name: 'Type', Section: TypeSection }];
