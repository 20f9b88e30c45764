import { useSyncExternalStore } from 'react';
import { type SentAnswer, sentAnswers } from '@/sync/ops/sentAnswers';

/** What this phone answered to a request that is still undecided. */
export const useSentAnswer = (sessionId: string, requestId: string): SentAnswer | undefined =>
    useSyncExternalStore(sentAnswers.subscribe, () => sentAnswers.of(sessionId, requestId));
