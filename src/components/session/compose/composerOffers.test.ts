/*
 * Checks the two pure functions behind the composer's controls with sample sessions: what is
 * offered in which state, and what a change of model does to the effort.
 */
import { expect, it } from 'vitest';
import type { Session } from '@/sync/records';
import type { SessionState } from '@/sync/sessions/sessionState';
import { sampleKezMetadata, sampleMetadata, sampleSession } from '@/sync/storage/testing/sampleRecords';
import type { Metadata } from '@/wire/metadata';
import { resolveComposerOffers, resolveModelChange } from './composerOffers';

/**
 * A session of the given agent without Kez abilities, so that its offers for pictures depend on
 * the flavor.
 */
const of = (flavor: string, more: Partial<Session> = {}) =>
    sampleSession({ metadata: sampleMetadata({ flavor }), ...more });
/**
 * The base for the Kez cases. Each case spreads its own abilities over it, so a row names only
 * what differs.
 */
const least = { attachments: { enabled: false }, files: {}, rpcMethods: [] };
/**
 * At work unless told otherwise, because `blockSend` can only be true while the session is
 * thinking. The abilities are loosely typed, hence the cast.
 */
const kez = (abilities: object, thinking = true) =>
    sampleSession({
        thinking,
        metadata: sampleKezMetadata({ capabilities: { ...least, ...abilities } } as unknown as Metadata),
    });

it.each<[string, Session, SessionState, Partial<ReturnType<typeof resolveComposerOffers>>]>([
    ['an idle agent', of('claude'), 'waiting', { canAbort: true, showAbortButton: false, canAttachImages: true }],
    ['one that asks', of('codex'), 'permission_required', { showAbortButton: true }],
    ['one at work', of('agy', { thinking: true }), 'thinking', { blockSend: false, canAttachImages: false }],
    ['one that is gone', of('claude'), 'disconnected', { canAbort: false, showAbortButton: false, blockSend: false }],
    ['Kez without abilities', kez({}), 'thinking', { blockSend: true, showAbortButton: false, canAttachImages: false }],
    ['the same at rest', kez({}, false), 'waiting', { blockSend: false }],
    ['Kez that can be steered', kez({ steering: true }), 'thinking', { blockSend: false }],
    [
        'Kez with a fixed model',
        kez({ modelSelection: false }),
        'waiting',
        { canChooseModel: false, canChooseEffort: true },
    ],
])('offers for %s', (_, session, state, offers) => {
    // Compares only the offers that a row names; the others may have any value.
    expect(resolveComposerOffers(session, state)).toMatchObject(offers);
});

it('offers nothing without a session', () => {
    // Looks at all values instead of names, so an offer that is added later is covered too.
    expect(Object.values(resolveComposerOffers(null, 'disconnected'))).not.toContain(true);
});

// A level that the new model has, or no level at all, stays out of the answer. An unknown level
// gives way to the model's own default, or to null if it has none.
it.each([
    ['high', 'low', {}],
    [null, 'low', {}],
    ['unheard-of', 'low', { effortLevel: 'low' }],
    ['unheard-of', undefined, { effortLevel: null }],
])('a new model meets the effort %s, with %s as its own', (effortLevel, defaultThinkingLevel, more) => {
    const model = { key: 'other', name: 'Other', description: null, defaultThinkingLevel };
    expect(resolveModelChange(of('claude', { effortLevel }), model)).toEqual({ modelMode: 'other', ...more });
});
