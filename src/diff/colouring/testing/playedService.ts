import { vi } from 'vitest';
import type { SyntaxInput, SyntaxResult } from '../job';
import { SyntaxService } from '../SyntaxService';

export const inputOf = (text: string): SyntaxInput => ({ language: 'bash', lines: [{ text, type: 'ctx' }] });

/** A service whose worker takes `ms` of the faked clock for each job, and fails those that `failure` names. */
export function playService(ms: number, failure: (text: string) => Error | false = () => false) {
    const ran: string[] = [];
    const logged: string[] = [];
    const run = async ({ lines }: SyntaxInput): Promise<SyntaxResult> => {
        const text = lines[0]?.text ?? '';
        // Noted at the start of a job, so the list gives the order in which jobs began, and
        // includes those that fail later.
        ran.push(text);
        await new Promise((resolve) => setTimeout(resolve, ms));
        const error = failure(text);
        if (error) throw error;
        // One "string" run covers each line. It is not plain, so the line counts as coloured.
        return {
            status: 'highlighted',
            runs: lines.map((line) => [{ k: 'string', n: line.text.length }]),
            computeMs: ms,
        };
    };
    return { ran, logged, service: new SyntaxService({ run }, (message) => logged.push(message)) };
}

/**
 * The async form also lets promises settle between timers, which a queue of jobs needs to move on.
 */
export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
