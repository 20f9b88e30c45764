type ShowAlert = (title: string, message: string) => void;

let show: ShowAlert = (title, message) => console.warn(`${title}: ${message}`);

/**
 * Sets the dialog that `userAlert` opens. The app does this at its start, because this folder may not import dialogs.
 */
export function showAlertsWith(dialog: ShowAlert): void {
    show = dialog;
}

/** Tells the user why something was not done, with a button that only closes. */
export const userAlert: ShowAlert = (title, message) => show(title, message);
