/*
 * Replays four fixed seeds of the mode simulation with the console silenced, and expects no fault
 * in any of them. The message count guards against a course that passes only because hardly
 * anything happened in it.
 */
import { describe, expect, it } from 'vitest';
import { quietly } from '../quietly';
import { simulateModes } from './modeCourse';

describe('two phones of one person work in what was chosen last', () => {
    it.each([
        [2, 'Kez took a permission that was meant for one message for the next one too'],
        [6, 'choices that met quicker writers were lost without a word'],
        [8, 'an agent that asked to leave plan mode went on with all rights'],
        [14, 'a chosen mode jumped back until the news of it came'],
    ])('course %i, in which %s', async (seed) => {
        const { messages, faults } = await quietly(() => simulateModes(seed));
        expect(faults).toEqual([]);
        expect(messages).toBeGreaterThan(20);
    });
});
