/*
 * Runs the whole tour and expects one line from each of its ten steps.
 */
import { expect, it } from 'vitest';
import { runTour } from './runTour';

it('the app works without its screens', async () => {
    const lines: string[] = [];
    await runTour((line) => lines.push(line));
    expect(lines).toHaveLength(10);
}, 120_000);
