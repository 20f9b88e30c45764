/** The `id` for a dialog's heading, by which its window is named. Only one dialog is drawn at a time. */
export const DIALOG_TITLE_ID = 'dialog-title';
