export interface DialogWindow {
    /** How the platform's own window appears and disappears, in addition to the dialog's own animation. */
    readonly animation: 'fade' | 'none';
    /** How long a field must wait for its keyboard, in milliseconds. */
    readonly keyboardDelay: number;
}
