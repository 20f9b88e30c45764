import { useSyncExternalStore } from 'react';
import { type GivenAnswer, givenAnswers } from '@/sync/ops/givenAnswers';

/** What this phone answered to a request that is still undecided. */
export const useGivenAnswer = (sessionId: string, requestId: string): GivenAnswer | undefined =>
    useSyncExternalStore(givenAnswers.subscribe, () => givenAnswers.of(sessionId, requestId));
