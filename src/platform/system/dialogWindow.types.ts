export interface DialogWindow {
    /** How the platform's own window comes and goes, beside what the dialog does itself. */
    readonly animation: 'fade' | 'none';
    /** How long a field must wait for its keyboard, in milliseconds. */
    readonly keyboardDelay: number;
}
