/*
 * Checks which mode fields and delivery flags go out with a message. The table rows build a sample
 * session, pass it to a resolver and compare the whole result. Command-line agents and Kez
 * sessions take different paths: the first combine the session's choices with the user's overrides
 * and the agent's defaults, the second fall back on what the Kez metadata reports. The tables
 * compare strictly, since a key that holds undefined is not the same as a field left out.
 */
import { describe, expect, it } from 'vitest';
import type { Metadata } from '@/wire/metadata';
import { sampleKezMetadata, sampleMetadata, sampleSession } from '../storage/testing/sampleRecords';
import { resolveMessageDeliveryMeta, resolveMessageModeMeta, UnsupportedPermissionModeError } from './messageMeta';

const auto = { permissionMode: 'auto' };

describe('the mode of a message', () => {
    // The last column is the exact set of fields sent. Gemini's 'dontAsk' is retired to
    // 'acceptEdits', and a model of 'default' becomes null. The override 'claude-gone' is dropped,
    // but its effort stays. Codex gets all three fields, so 'ultra', which gpt-5.6-luna does not
    // offer, gives way to the default 'medium'. The agy model that does not take 'high' gets a
    // null effort.
    it.each([
        ['claude', '1.2.0', {}, {}, {}],
        ['claude', undefined, auto, {}, auto],
        ['claude', '1.2.1-beta.2', auto, {}, auto],
        [
            'gemini',
            undefined,
            { permissionMode: 'dontAsk', modelMode: 'default' },
            {},
            { permissionMode: 'acceptEdits', model: null },
        ],
        ['opencode', undefined, {}, { claude: { effortLevel: 'max', modelMode: 'm' } }, { model: 'm', effort: 'max' }],
        ['claude', undefined, {}, { claude: { effortLevel: 'max', modelMode: 'claude-gone' } }, { effort: 'max' }],
        ['claude', undefined, {}, { claude: { modelMode: 'claude-sonnet-5' } }, { model: 'claude-sonnet-5' }],
        ['codex', '1.0.0', {}, {}, { permissionMode: 'default', model: 'gpt-5.6-sol', effort: 'medium' }],
        [
            'codex',
            '1.0.0',
            { modelMode: 'gpt-5.6-luna', effortLevel: 'ultra' },
            {},
            { permissionMode: 'default', model: 'gpt-5.6-luna', effort: 'medium' },
        ],
        [
            'agy',
            null,
            { ...auto, modelMode: 'GPT-OSS 120B (Medium)', effortLevel: 'high' },
            {},
            { ...auto, model: 'GPT-OSS 120B (Medium)', effort: null },
        ],
        ['agy', null, { modelMode: 'default' }, { agy: auto }, { ...auto, model: null, effort: 'medium' }],
    ])(
        "for %s on version %s, with %o and the user's %o",
        (flavor, version, choices, agentDefaultOverrides, expected) => {
            // A null in the table means that no version is known, and then the check whether the
            // command line knows the mode is skipped.
            const metadata = sampleMetadata({ flavor, version: version ?? undefined });
            expect(
                resolveMessageModeMeta(sampleSession({ metadata, ...choices }), { agentDefaultOverrides }),
            ).toStrictEqual(expected);
        },
    );

    it('is the usual one again for an agent that was told another before', () => {
        const session = sampleSession({ metadata: sampleMetadata({ flavor: 'claude' }) });
        // With neither a choice nor an override, the mode would be left out and the agent would
        // stay in 'bypassPermissions'. The third argument is what makes the usual mode go out.
        expect(resolveMessageModeMeta(session, null, 'bypassPermissions')).toEqual(auto);
    });

    // The refused mode may come from the session's choice or from an override, and a version such
    // as 'dev' is refused too.
    it.each([
        ['claude', '1.2.0', auto, {}],
        ['claude', 'dev', {}, { claude: auto }],
        ['codex', '1.0.0', {}, { codex: auto }],
    ])(
        'is refused where the command line of %s %s does not know it',
        (flavor, version, choices, agentDefaultOverrides) => {
            const session = sampleSession({ metadata: sampleMetadata({ flavor, version }), ...choices });
            const resolve = () => resolveMessageModeMeta(session, { agentDefaultOverrides });
            expect(resolve).toThrow(UnsupportedPermissionModeError);
            expect(resolve).toThrow(
                `This session's Ombrix CLI (v${version}) does not support the 'auto' permission mode. ` +
                    'Pick a different mode for this session, or update the Ombrix CLI on that machine.',
            );
        },
    );

    // A model key is split at its first colon: 'zed:m:large' gives provider 'zed' and model
    // 'm:large', though the catalogue has no such model. 'loose' has no colon, so both model
    // fields are left out. A service tier of null is a choice and replaces 'fast', whereas an
    // undefined one does not.
    it.each<[string, object, object]>([
        [
            'what the composer says',
            {},
            { permissionMode: 'ask', model: 'a', modelProviderId: 'acme', effort: 'low', serviceTier: 'fast' },
        ],
        [
            'what was chosen here',
            { permissionMode: 'auto', modelMode: 'acme:b', effortLevel: 'high', serviceTier: null },
            { permissionMode: 'auto', model: 'b', modelProviderId: 'acme', effort: 'high', serviceTier: null },
        ],
        [
            'a model that is gone, and no effort it lacks',
            { modelMode: 'zed:m:large', effortLevel: 'max' },
            { permissionMode: 'ask', model: 'm:large', modelProviderId: 'zed', serviceTier: 'fast' },
        ],
        ['no model without a provider', { modelMode: 'loose' }, { permissionMode: 'ask', serviceTier: 'fast' }],
    ])('of a Kez session is %s', (_, choices, expected) => {
        const model = (code: string) => ({ code, value: code, providerId: 'acme', thinkingLevels: ['low', 'high'] });
        // These values fill in wherever the session has no usable choice of its own.
        const lastMode = {
            providerId: 'acme',
            modelId: 'a',
            effort: 'low',
            serviceTier: 'fast',
            permissionMode: 'ask',
        };
        const metadata = sampleKezMetadata({ models: [model('a'), model('b')], lastMode });
        expect(resolveMessageModeMeta(sampleSession({ metadata, ...choices }))).toStrictEqual(expected);
    });
});

describe('the delivery of a message', () => {
    const capabilities = { messageReceipts: true } as Metadata['capabilities'];
    const metadata = sampleKezMetadata({ capabilities });
    const request = { requests: { r: { tool: 'Bash' } } };
    const form = { questions: [{ id: 'q', header: '', question: '', options: [] }] };
    // An open form outranks thinking, so an agent with this state does not count as busy by
    // itself.
    const asking = { communications: { c: { kind: 'form', form } } };

    // The three flags are startsSession, hasUndelivered and the expected queuedWhileBusy. An
    // undelivered message makes even an asking agent busy, but starting the session overrides both
    // that and thinking.
    it.each([
        ['idle', {}, false, false, false],
        ['thinking', { thinking: true }, false, false, true],
        ['waiting for leave', { agentState: request }, false, false, true],
        ['asking', { thinking: true, agentState: asking }, false, false, false],
        ['asking, after another message', { agentState: asking }, false, true, true],
        ['just started', { thinking: true }, true, true, false],
    ])('to an agent that is %s', (_, fields, startsSession, hasUndelivered, queuedWhileBusy) => {
        const session = sampleSession({ metadata, ...fields });
        expect(resolveMessageDeliveryMeta(session, startsSession, hasUndelivered)).toStrictEqual({
            expectsAcceptance: true,
            queuedWhileBusy,
        });
    });

    it('is not confirmed by a harness that cannot', () => {
        expect(resolveMessageDeliveryMeta(sampleSession({ metadata: sampleKezMetadata(), thinking: true }))).toEqual(
            {},
        );
    });
});
