import { systemDialog } from '@/platform/system/systemDialog';
import { t } from '@/text/t';
import { isDoubleTap } from '@/utils/input/doubleTap';
import { Listeners } from '@/utils/listeners';
import type { AlertButton, ConfirmOptions, CustomEntry, ModalConfig, ModalEntry, PromptOptions } from './modalTypes';

interface Waiter {
    settle(answer: unknown): void;
    /** The answer when the dialog goes away without one. */
    declined: unknown;
}

function isSameQuestion(one: ModalEntry, other: ModalEntry): boolean {
    if (one.type === 'custom' || other.type === 'custom') return false;
    return one.type === other.type && one.title === other.title && one.message === other.message;
}

const createId = () => Date.now().toString(36) + Math.random().toString(36).slice(2);

/**
 * Shows alerts and questions from anywhere in the app. Those that the phone's own dialog can show go there. The others
 * wait on a stack, of which `ModalProvider` draws the newest.
 */
export class ModalManager {
    private stack: readonly ModalConfig[] = [];
    private readonly waiters = new Map<string, Waiter>();
    private readonly listeners = new Listeners();
    private isMounted = false;
    private lastPushedAt = 0;

    /** Returns at once, before the dialog is closed. */
    alert(title: string, message?: string, buttons?: AlertButton[]): void {
        const shown = buttons?.length ? buttons : [{ text: t('common.ok') }];
        if (shown.length <= systemDialog.mostButtons) systemDialog.show(title, message, shown);
        else this.push({ type: 'alert', title, message, buttons: shown });
    }

    /** Whether the person agreed. Only the two buttons end the dialog. */
    async confirm(title: string, message?: string, options?: ConfirmOptions): Promise<boolean> {
        return (await this.inquire(title, message, options)) === true;
    }

    /** The same question, for callers who store the answer: null if it went away before the person gave one. */
    inquire(title: string, message?: string, options: ConfirmOptions = {}): Promise<boolean | null> {
        const { cancelText = t('common.cancel'), confirmText = t('common.ok'), destructive = false } = options;
        return new Promise((resolve) => {
            const buttons: AlertButton[] = [
                { text: cancelText, style: 'cancel', onPress: () => resolve(false) },
                { text: confirmText, style: destructive ? 'destructive' : 'default', onPress: () => resolve(true) },
            ];
            if (buttons.length <= systemDialog.mostButtons) {
                return systemDialog.show(title, message, buttons, () => resolve(null));
            }
            const entry = { type: 'confirm', title, message, cancelText, confirmText, destructive } as const;
            this.ask(entry, {
                settle: (answer) => resolve(typeof answer === 'boolean' ? answer : null),
                declined: null,
            });
        });
    }

    /** The text exactly as typed, or null when the person cancels. */
    prompt(title: string, message?: string, options: PromptOptions = {}): Promise<string | null> {
        return new Promise((resolve) => {
            const settle = (answer: unknown) => resolve(typeof answer === 'string' ? answer : null);
            this.ask({ ...options, type: 'prompt', title, message }, { settle, declined: null });
        });
    }

    /**
     * Shows a component as a dialog. Returns the id by which `hide` closes it, or an empty text if nothing can be
     * shown.
     */
    show(entry: Omit<CustomEntry, 'type'>): string {
        return this.push({ ...entry, type: 'custom' }) ?? '';
    }

    /**
     * Closes a dialog wherever it lies on the stack. Whoever waits for its answer gets the answer of a declined
     * question.
     */
    hide(id: string): void {
        this.answer(id, this.waiters.get(id)?.declined);
    }

    hideAll(): void {
        for (const { id } of this.stack) this.hide(id);
        systemDialog.withdrawAll();
    }

    /** Closes the newest dialog. Returns false when none is open. */
    dismissTop(): boolean {
        const top = this.stack.at(-1);
        if (top) this.hide(top.id);
        return top !== undefined;
    }

    /** Settles the question of a dialog and closes it. A second answer finds nobody waiting and is ignored. */
    answer(id: string, answer: unknown): void {
        const waiter = this.waiters.get(id);
        this.waiters.delete(id);
        waiter?.settle(answer);
        this.setStack(this.stack.filter((entry) => entry.id !== id));
    }

    // --- For the provider

    /** Called once the provider can draw dialogs. Before that nothing can be shown. */
    mount(): void {
        this.isMounted = true;
    }

    /** Oldest first. */
    readonly getStack = (): readonly ModalConfig[] => this.stack;

    readonly subscribe = this.listeners.subscribe;

    private ask(entry: ModalEntry, waiter: Waiter): void {
        const id = this.push(entry);
        if (id === undefined) waiter.settle(waiter.declined);
        else this.waiters.set(id, waiter);
    }

    private push(entry: ModalEntry): string | undefined {
        if (!this.isMounted) {
            console.error('ModalManager not initialized. Make sure ModalProvider is mounted.');
            return undefined;
        }
        // A quick second tap reaches the button before the dialog covers it, and would ask the same again.
        const top = this.stack.at(-1);
        if (top && isSameQuestion(top, entry) && isDoubleTap(this.lastPushedAt)) return undefined;
        this.lastPushedAt = performance.now();
        const id = createId();
        this.setStack([...this.stack, { ...entry, id }]);
        return id;
    }

    private setStack(stack: readonly ModalConfig[]): void {
        this.stack = stack;
        this.listeners.tell();
    }
}

export const Modal = new ModalManager();
