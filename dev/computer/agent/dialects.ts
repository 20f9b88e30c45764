/*
 * Picks the transcript dialect for a harness. Each call returns a new object, and a dialect may
 * hold state such as Claude's uuid chain, so one transcript should keep using the same one.
 */
import type { Harness } from '@/constants/harnesses';
import { AcpDialect } from './acpDialect';
import { ClaudeDialect } from './claudeDialect';
import { CodexDialect } from './codexDialect';
import { type Dialect, type DialectOptions, EnvelopeDialect } from './dialect';

export function dialectOf(harness: Harness, options: DialectOptions): Dialect {
    switch (harness) {
        case 'claude':
            return new ClaudeDialect(options);
        case 'codex':
            return new CodexDialect(options);
        case 'gemini':
            return new AcpDialect(options);
        case 'agy':
        case 'openclaw':
        case 'kez':
            return new EnvelopeDialect(options);
    }
}
