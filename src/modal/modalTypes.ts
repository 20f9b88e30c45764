import type { ComponentType } from 'react';
import type { SystemDialogButton } from '@/platform/system/systemDialog.types';

export type AlertButton = SystemDialogButton;

export interface ConfirmOptions {
    cancelText?: string;
    confirmText?: string;
    destructive?: boolean;
}

export interface PromptOptions {
    placeholder?: string;
    defaultValue?: string;
    cancelText?: string;
    confirmText?: string;
    inputType?: 'plain-text' | 'secure-text' | 'email-address' | 'numeric';
}

interface Texts {
    title: string;
    message?: string;
}

export interface AlertEntry extends Texts {
    type: 'alert';
    buttons: AlertButton[];
}

export interface ConfirmEntry extends Texts, Required<ConfirmOptions> {
    type: 'confirm';
}

export interface PromptEntry extends Texts, PromptOptions {
    type: 'prompt';
}

/**
 * A dialog with a component of the caller's own. The component gets `onClose` beside its props, and its heading needs
 * the id `DIALOG_TITLE_ID`.
 */
export interface CustomEntry {
    type: 'custom';
    // Callers show components with props of their own, which one list cannot name.
    // biome-ignore lint/suspicious/noExplicitAny: see above
    component: ComponentType<any>;
    props?: Record<string, unknown>;
}

export type ModalEntry = AlertEntry | ConfirmEntry | PromptEntry | CustomEntry;
export type ModalConfig = ModalEntry & { id: string };
