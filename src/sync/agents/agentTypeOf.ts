import type { Metadata } from '@/wire/metadata';
import { isKezMetadata } from './kezMetadata';

const HARNESSES = ['claude', 'codex', 'gemini', 'openclaw', 'agy', 'kez'];

/** The harness that runs a session. */
export function agentTypeOf(metadata: Metadata | null): string {
    return isKezMetadata(metadata) ? 'kez' : (HARNESSES.find((key) => key === metadata?.flavor) ?? 'claude');
}
