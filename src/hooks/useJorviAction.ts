import { useLayoutEffect, useRef, useState } from 'react';
import { tellFailure } from '@/modal/tellFailure';
import { t } from '@/text/t';
import { createSingleFlight } from '@/utils/async/singleFlight';
import { JorviError } from '@/utils/errors/jorviError';

/** Only what was written for people is shown as it is. */
export const tellActionFailure = (error: unknown) =>
    tellFailure(error instanceof JorviError ? error.message : t('errors.unknownError'));

/**
 * What a person starts on a screen: `[isBusy, run]`. It runs once at a time, and a failure is told in a dialog. A `run`
 * that was kept, as the buttons of an open dialog keep it, starts what the view would do now.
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
