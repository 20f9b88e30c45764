import type { ComponentType } from 'react';
import { AvatarsSection } from './AvatarsSection';
import { ComposerSection } from './ComposerSection';
import { ControlsSection } from './ControlsSection';
import { DialogsSection } from './DialogsSection';
import { DiffSection } from './DiffSection';
import { FailureSection } from './FailureSection';
import { FirstStepsSection } from './FirstStepsSection';
import { GlassSection } from './GlassSection';
import { HeaderSection } from './HeaderSection';
import { MarkdownSection } from './MarkdownSection';
import { OverlaysSection } from './OverlaysSection';
import { RowsSection } from './RowsSection';
import { StatusSection } from './StatusSection';
import { TextFieldsSection } from './TextFieldsSection';
import { TypeSection } from './TypeSection';
import { ToolsSection } from './tools/ToolsSection';

/** What the gallery shows, in this order: a section shows the parts of one area in every state they have. */
export const sections: readonly { name: string; Section: ComponentType }[] = [
    { name: 'Type', Section: TypeSection },
    { name: 'Overlays', Section: OverlaysSection },
    { name: 'Header', Section: HeaderSection },
    { name: 'Glass', Section: GlassSection },
    { name: 'Dialogs', Section: DialogsSection },
    { name: 'Controls', Section: ControlsSection },
    { name: 'Text fields', Section: TextFieldsSection },
    { name: 'Composer', Section: ComposerSection },
    { name: 'Rows', Section: RowsSection },
    { name: 'Avatars', Section: AvatarsSection },
    { name: 'Status', Section: StatusSection },
    { name: 'Markdown', Section: MarkdownSection },
    { name: 'Tools', Section: ToolsSection },
    { name: 'Diffs', Section: DiffSection },
    { name: 'Failure', Section: FailureSection },
    { name: 'First steps', Section: FirstStepsSection },
];
