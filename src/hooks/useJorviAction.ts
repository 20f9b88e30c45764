import { useLayoutEffect, useRef, useState } from 'react';
import { tellFailure } from '@/modal/tellFailure';
import { t } from '@/text/t';
import { createSingleFlight } from '@/utils/async/singleFlight';
import { JorviError } from '@/utils/errors/jorviError';

/**
 * Shows a failure in a dialog. Only the message of a `JorviError` is written for people; any other failure gets a
 * general text.
 */
export const tellActionFailure = (error: unknown) =>
    tellFailure(error instanceof JorviError ? error.message : t('errors.unknownError'));

/**
 * For an action that a person starts on a screen: `[isBusy, run]`. It only runs once at a time, and a failure is shown
 * in a dialog. `run` always starts the action of the latest render, even if it was kept from an earlier one, as by the
 * buttons of an open dialog.
 */
export function useJorviAction(action: () => Promise<unknown>): [isBusy: boolean, run: () => void] {
    const [isBusy, setBusy] = useState(false);
    const [runOnce] = useState(() => createSingleFlight(setBusy));
    const latest = useRef(action);
    useLayoutEffect(() => {
        latest.current = action;
    });
    return [isBusy, () => void runOnce(() => latest.current(), tellActionFailure)];
}
