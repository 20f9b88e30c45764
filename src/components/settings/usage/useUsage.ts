/*
 * Loads the usage of a period in an effect and hands it out as one of three kinds. `loadUsage`
 * turns a failed request into a `failed` value, so the effect needs no rejection handler.
 */
import { useEffect, useState } from 'react';
import { useAuth } from '@/auth/AuthContext';
import type { Credentials } from '@/sync/relay/credentials';
import {
    calculateTotals,
    getUsageForPeriod,
    type UsageEntry,
    type UsagePeriod,
    type UsageTotals,
} from '@/sync/relay/resources/apiUsage';
import { summarizeError } from '@/utils/errors/errorSummary';
import { JorviError } from '@/utils/errors/jorviError';

type Usage =
    | { kind: 'loading' }
    | { kind: 'failed'; message: string }
    | { kind: 'loaded'; entries: UsageEntry[]; totals: UsageTotals };

async function loadUsage(credentials: Credentials | null, period: UsagePeriod, sessionId?: string): Promise<Usage> {
    if (!credentials) return { kind: 'failed', message: 'Not authenticated' };
    try {
        const { usage } = await getUsageForPeriod(credentials, period, sessionId);
        return { kind: 'loaded', entries: usage, totals: calculateTotals(usage) };
    } catch (error) {
        console.error('Failed to load usage data:', summarizeError(error));
        // Only a `JorviError` gets its own message onto the screen. Other errors show a general
        // text.
        return { kind: 'failed', message: error instanceof JorviError ? error.message : 'Failed to load usage data' };
    }
}

/** Loads the usage anew for every period and every visit. */
export function useUsage(period: UsagePeriod, sessionId?: string): Usage {
    const { credentials } = useAuth();
    const [answer, setAnswer] = useState<{ period: UsagePeriod; usage: Usage } | null>(null);
    useEffect(() => {
        // Each run of the effect has its own flag, cleared when an input changes or the component
        // unmounts. A slow answer to an earlier request therefore cannot replace a newer one.
        let isWanted = true;
        void loadUsage(credentials, period, sessionId).then((usage) => {
            if (isWanted) setAnswer({ period, usage });
        });
        return () => {
            isWanted = false;
        };
    }, [credentials, period, sessionId]);
    // Right after a change of period the state still holds the previous answer. Comparing the
    // periods gives `loading` in that very render.
    return answer?.period === period ? answer.usage : { kind: 'loading' };
}
