export interface SystemDialogButton {
    text: string;
    /** "cancel" declines or dismisses, "destructive" deletes or discards something. */
    style?: 'default' | 'cancel' | 'destructive';
    onPress?: () => void;
}

export interface SystemDialog {
    /**
     * How many buttons the dialog can show: the system drops any others silently. 0 in a browser, which has no such
     * dialog.
     */
    readonly mostButtons: number;
    /**
     * Only its buttons close the dialog. If another dialog is open, this one waits until that is answered.
     * `onWithdrawn` hears of its end in place of the cancelling button.
     */
    show(title: string, message: string | undefined, buttons: SystemDialogButton[], onWithdrawn?: () => void): void;
    /** Cancels all dialogs. An app cannot close the one that is showing: from now on its buttons only close it. */
    withdrawAll(): void;
}
