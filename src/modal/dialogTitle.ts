/** The `id` of a dialog's heading, from which its window gets its name. Only one dialog is drawn at a time. */
export const DIALOG_TITLE_ID = 'dialog-title';
