export interface SystemDialogButton {
    text: string;
    /** "cancel" declines or dismisses, "destructive" deletes or discards something. */
    style?: 'default' | 'cancel' | 'destructive';
    onPress?: () => void;
}

export interface SystemDialog {
    /** How many buttons it can show; more would be dropped without a word. A browser has no such dialog. */
    readonly mostButtons: number;
    /** Only its buttons close it. One that is open goes first. */
    show(title: string, message: string | undefined, buttons: SystemDialogButton[]): void;
    /** Declines them all. The phone lets no app close the one that shows: any of its buttons now only closes it. */
    withdrawAll(): void;
}
