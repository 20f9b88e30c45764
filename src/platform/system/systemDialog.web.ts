/*
 * Reports zero buttons and throws on `show`, so callers check `mostButtons` first.
 */
import type { SystemDialog } from './systemDialog.types';

export const systemDialog: SystemDialog = {
    mostButtons: 0,
    show: () => {
        throw new Error('A browser has no system dialog');
    },
    withdrawAll: () => {},
};
