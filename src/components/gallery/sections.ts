import type { ComponentType } from 'react';
import { MarkdownSection } from './MarkdownSection';
import { TypeSection } from './TypeSection';

/** What the gallery shows, in this order: a section shows the parts of one area in every state they have. */
export const sections: readonly { name: string; Section: ComponentType }[] = [
    { name: 'Type', Section: TypeSection },
    { name: 'Markdown', Section: MarkdownSection },
];
