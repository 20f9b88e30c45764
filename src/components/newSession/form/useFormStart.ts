import { router, useFocusEffect } from 'expo-router';
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { shallow } from 'zustand/shallow';
import { noteFormGaveWay } from '@/components/composer/actions/formGaveWay';
import { typeOnIn } from '@/components/composer/draft/typingOn';
import { replaceToSession } from '@/hooks/navigation/useNavigateToSession';
import { startDialogs } from '@/hooks/start/useStartSessionFromDraft';
import { desktop } from '@/platform/screen/desktop';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import { SessionStarter } from '@/sync/newSession/start/sessionStarter';
import { giveFormTextTo } from '@/sync/newSession/start/startedDraft';
import { selectedModes } from '@/sync/newSession/start/startModes';
import { type NewSessionForm, pickChoices } from './newSessionForm';

const AUTO_START_MS = 180;

/**
 * Starts what the form shows. The new session's screen takes the place of this one, if the person still waits for it
 * here. Otherwise the start goes on without the form, which is free for the next task.
 */
export function useFormStart(form: NewSessionForm, worktree: string, startsByItself: boolean) {
    const shown = { harness: form.harness, worktree, ...selectedModes(form.modes) };
    // "New session" and "+" in the sidebar ask for this form anew, for another task.
    const visit = useNewSessionDraft((draft) => draft.visit);
    /** The choices with which the person waits for a session. Other choices can be sent while it starts. */
    const [awaited, setAwaited] = useState<{ choices: typeof form.draft; visit: number } | null>(null);
    const isStarting = awaited?.visit === visit && shallow(awaited.choices, form.draft);
    /** The last press of the button. Null once the person has left this screen. */
    const press = useRef<object>(null);
    const opened = useRef<string>(null);

    const start = () => {
        const own = {};
        press.current = own;
        setAwaited({ choices: form.draft, visit });
        const openSession = (sessionId: string) => {
            const live = useNewSessionDraft.getState();
            if (press.current !== own || live.visit !== visit) return;
            // The session has its words by now. What is left was written since: for this session, or with other choices
            // for the next one, whose writer stays here.
            if (live.input.trim() !== '' && !shallow(pickChoices(live), form.draft)) return;
            opened.current = sessionId;
            if (live.input !== '') typeOnIn(sessionId);
            replaceToSession(router, sessionId);
        };
        const starter = new SessionStarter({ ...startDialogs, showPhase: () => {} });
        // Once the session has opened, this screen is on its way out and takes no further press.
        void starter.start({ shown, openSession }).then(() => {
            if (!opened.current && press.current === own) setAwaited(null);
        });
    };
    const latestStart = useRef(start);
    useLayoutEffect(() => {
        latestStart.current = start;
    });

    useFocusEffect(
        useCallback(
            () => () => {
                press.current = null;
                setAwaited(null);
                if (!opened.current) return;
                noteFormGaveWay();
                // The person may be typing until the very moment when the session's screen opens. The session's field
                // gets that text.
                giveFormTextTo(opened.current);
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
            latestStart.current();
        }, AUTO_START_MS);
        return () => clearTimeout(timer);
    }, [isDue]);
    return { isStarting, canStart, start };
}
