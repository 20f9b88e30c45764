type ShowAlert = (title: string, message: string) => void;

let show: ShowAlert = (title, message) => console.warn(`${title}: ${message}`);

/** The dialogs stand above this room, so they offer themselves. */
export function showAlertsWith(dialog: ShowAlert): void {
    show = dialog;
}

/** Tells the user why something was not done, with a button that only closes. */
export const userAlert: ShowAlert = (title, message) => show(title, message);
