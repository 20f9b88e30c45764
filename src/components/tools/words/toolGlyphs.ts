/*
 * Picks the icon for a tool call by its category, or for a step of a command by its type. A
 * category may have no icon, so callers need one of their own to fall back on, whereas a step of
 * unknown type gets the terminal.
 */
import type { IconName, OcticonName } from '@/components/kit/Icon';
import type { ToolCategory } from './jorviToolDisplay';

/**
 * Ties each name to its font, so that the type check refuses a name from the other set.
 */
export type Glyph = { font: 'Ionicons'; name: IconName } | { font: 'Octicons'; name: OcticonName };

export const ICON_TASK: Glyph = { font: 'Octicons', name: 'rocket' };
export const ICON_TERMINAL: Glyph = { font: 'Octicons', name: 'terminal' };
export const ICON_SEARCH: Glyph = { font: 'Octicons', name: 'search' };
export const ICON_READ: Glyph = { font: 'Octicons', name: 'eye' };
export const ICON_EDIT: Glyph = { font: 'Octicons', name: 'file-diff' };
export const ICON_WEB: Glyph = { font: 'Ionicons', name: 'globe-outline' };
/**
 * This icon and the three after it belong to no category below and are reached only by their
 * names.
 */
export const ICON_EXIT: Glyph = { font: 'Ionicons', name: 'exit-outline' };
export const ICON_REASONING: Glyph = { font: 'Octicons', name: 'light-bulb' };
export const ICON_QUESTION: Glyph = { font: 'Ionicons', name: 'help-circle-outline' };
export const ICON_TODO: Glyph = { font: 'Ionicons', name: 'bulb-outline' };

/**
 * Partial, because a category such as "other" has no entry and gives undefined.
 */
const CATEGORY_ICONS: Partial<Record<ToolCategory, Glyph>> = {
    terminal: ICON_TERMINAL,
    read: ICON_READ,
    edit: ICON_EDIT,
    search: ICON_SEARCH,
    web: ICON_WEB,
    task: ICON_TASK,
};

export const getToolCategoryIcon = (category: ToolCategory): Glyph | undefined => CATEGORY_ICONS[category];

/** The icon for a step of a command, by the type that Codex gives it. */
export const getParsedCommandIcon = (type: unknown): Glyph =>
    type === 'read' ? ICON_READ : type === 'write' ? ICON_EDIT : ICON_TERMINAL;
