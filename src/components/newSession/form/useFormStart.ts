import { router, useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { typeOnIn } from '@/components/composer/draft/typingOn';
import { replaceToSession } from '@/hooks/navigation/useNavigateToSession';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { startDialogs } from '@/hooks/start/useStartSessionFromDraft';
import { desktop } from '@/platform/screen/desktop';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import { SessionStarter, startsOfTheForm } from '@/sync/newSession/start/sessionStarter';
import { giveFormTextTo } from '@/sync/newSession/start/startedDraft';
import { selectedModes } from '@/sync/newSession/start/startModes';
import { sync } from '@/sync/sync';
import type { NewSessionForm } from './newSessionForm';

const AUTO_START_MS = 180;

/** Starts what the form shows. The new session's screen takes the place of this one. */
export function useFormStart(form: NewSessionForm, worktree: string, startsByItself: boolean) {
    const [isStarting, setStarting] = useState(false);
    const choices = { harness: form.harness, worktree, ...selectedModes(form.modes) };
    const shown = useRef(choices);
    useLayoutEffect(() => {
        shown.current = choices;
    });
    const whenShown = useWhenShown();
    const opened = useRef<string>(null);
    /** Whether the person has left this screen since the start. */
    const hasLeft = useRef(false);
    const [starter] = useState(
        () =>
            new SessionStarter({ ...startDialogs, showPhase: (phase) => setStarting(phase !== null) }, startsOfTheForm),
    );
    useEffect(() => starter.show(), [starter]);
    const [start] = useState(() => () => {
        hasLeft.current = false;
        void starter.start({
            readShownChoices: () => shown.current,
            openSession: (sessionId) => {
                void whenShown().then(() => {
                    // The person has meanwhile opened the new session from a list, and has come back to this screen.
                    if (hasLeft.current && sync.wasOpened(sessionId)) return;
                    opened.current = sessionId;
                    if (useNewSessionDraft.getState().input !== '') typeOnIn(sessionId);
                    replaceToSession(router, sessionId);
                });
            },
        });
    });
    // The person may be typing until the very moment when the session's screen opens. The session's field gets that
    // text.
    useFocusEffect(
        useCallback(
            () => () => {
                hasLeft.current = true;
                if (opened.current) giveFormTextTo(opened.current);
            },
            [],
        ),
    );
    const canStart = form.isReachable && !isStarting;

    // On a phone only a link from outside can ask for this, and a link must not start a session.
    const mayStartByItself = startsByItself && desktop !== null;
    // Only a prompt that was there from the beginning starts by itself. One that is changed here waits for the button.
    const [firstInput] = useState(() => useNewSessionDraft.getState().input);
    const isDue = useNewSessionDraft(
        ({ input }) => mayStartByItself && canStart && input === firstInput && input.trim() !== '',
    );
    const hasFired = useRef(false);
    useEffect(() => {
        if (!isDue || hasFired.current) return;
        const timer = setTimeout(() => {
            hasFired.current = true;
            start();
        }, AUTO_START_MS);
        return () => clearTimeout(timer);
    }, [isDue, start]);
    return { isStarting, canStart, start };
}
