/*
 * Tells which harness runs a session: Kez metadata outranks the flavor, and a missing or unknown
 * flavor counts as `claude`.
 */
import { type Harness, isHarness } from '@/constants/harnesses';
import type { Metadata } from '@/wire/metadata';
import { isKezMetadata } from './kezMetadata';

/** The harness that runs a session. */
export function agentTypeOf(metadata: Metadata | null): Harness {
    if (isKezMetadata(metadata)) return 'kez';
    const flavor = metadata?.flavor;
    return isHarness(flavor) ? flavor : 'claude';
}
