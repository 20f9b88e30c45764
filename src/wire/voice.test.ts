/*
 * Checks the voice command and computer configuration schemas at their limits and compares their
 * strict and inbound forms. Most cases start from one valid object and spread a few changed fields
 * over it, so a refusal can be put down to that change. The expected text then shows which rule
 * objected. Where both forms get the same value, the strict one must refuse what the inbound one
 * accepts.
 */
import { describe, expect, it } from 'vitest';
import type { z } from 'zod';
import {
    ConfigReportInboundSchema,
    ConfigReportSchema,
    ConfigSetParamsSchema,
    ConfigSetResponseInboundSchema,
} from './machineConfig';
import {
    AudioCommandPayloadSchema,
    VoiceGateCheckParamsSchema,
    VoiceGateCheckResponseInboundSchema,
    VoiceGateCheckResponseSchema,
    VoiceTranscribeResponseInboundSchema,
    VoiceTranscribeResponseSchema,
} from './voice';

/** The message with which the schema refuses a value, or "" if it accepts. */
function objection(schema: z.ZodType, value: unknown): string {
    const result = schema.safeParse(value);
    // Only the first issue is returned, so a value that breaks several rules shows just one of
    // them. An empty string stands for acceptance, which is why the tables below use '' or /^$/
    // for valid rows.
    return result.success ? '' : (result.error.issues[0]?.message ?? 'refused');
}

/**
 * Length and audio sit exactly on their inclusive maxima, so the rows below need only one
 * millisecond or one character more to be refused.
 */
const recording = {
    msg_id: 'm',
    codec: 'aac',
    container: 'm4a',
    sample_rate: 16000,
    duration_ms: 300_000,
    audio_b64: 'A'.repeat(14_000_000),
};

describe('a recorded command', () => {
    it('passes at its limits', () => expect(AudioCommandPayloadSchema.parse(recording)).toEqual(recording));

    // The limits are matched by the number in the library's own message, the part rule by its
    // exact name: part 2 of 1 fails because i must not exceed n. The title uses the row's index,
    // which keeps fourteen million characters out of the test name.
    it.each([
        [{ duration_ms: 300_001 }, /300000/],
        [{ audio_b64: 'A'.repeat(14_000_001) }, /14000000/],
        [{ sample_rate: 0 }, />0/],
        [{ part: { i: 2, n: 1 } }, /^part_i_exceeds_n$/],
    ])('is refused with %#', (fields, message) => {
        expect(objection(AudioCommandPayloadSchema, { ...recording, ...fields })).toMatch(message);
    });
});

describe('the answer to a recorded command', () => {
    const transcript = { ref: 'r', text: 'run the tests', confidence: 0.9, requires_user_check: false };

    it('is a transcript or an error, never both', () => {
        expect(VoiceTranscribeResponseInboundSchema.parse(transcript)).toEqual(transcript);
        expect(VoiceTranscribeResponseSchema.parse({ error: 'ASR_MODEL_MISSING' })).toEqual({
            error: 'ASR_MODEL_MISSING',
        });
        // The check goes by the presence of a key, so even an empty text beside an error is
        // ambiguous. Without it the union would accept both values: the first as a transcript with
        // its error stripped, the second as an error with its text stripped.
        for (const both of [
            { ...transcript, error: 'INTERNAL' },
            { error: 'INTERNAL', text: '' },
        ]) {
            expect(objection(VoiceTranscribeResponseInboundSchema, both)).toBe(
                'ambiguous_response: transcript fields and error are mutually exclusive',
            );
        }
        // Null and the plain string pass the ambiguity check, which looks only into objects, and
        // must be refused by the union behind it. The other two overstep a limit by a little:
        // confidence ends at 1, an error's message at 512 characters.
        for (const bad of [
            null,
            'text',
            { ...transcript, confidence: 1.2 },
            { error: 'INTERNAL', message: 'x'.repeat(513) },
        ]) {
            expect(VoiceTranscribeResponseInboundSchema.safeParse(bad).success).toBe(false);
        }
    });

    it('may carry an error that this app does not know yet', () => {
        // The inbound form takes the code as free text, while the strict one holds it to its list.
        expect(VoiceTranscribeResponseInboundSchema.safeParse({ error: 'NO_MICROPHONE' }).success).toBe(true);
        expect(VoiceTranscribeResponseSchema.safeParse({ error: 'NO_MICROPHONE' }).success).toBe(false);
    });
});

it('checks what goes to the gate and what it answers', () => {
    const params = { session_id: 's', msg_id: 'm', text: 'x'.repeat(4000) };
    expect(VoiceGateCheckParamsSchema.safeParse(params).success).toBe(true);
    expect(VoiceGateCheckParamsSchema.safeParse({ ...params, text: 'x'.repeat(4001) }).success).toBe(false);
    expect(VoiceGateCheckParamsSchema.safeParse({ ...params, session_id: '' }).success).toBe(false);

    const pending = {
        decision: 'pending',
        ref: 'r',
        risk: 'destructive',
        rule_id: 'rm',
        summary: 's',
        detail: 'd',
        timeout_s: 30,
        session_bypass_allowed: true,
    };
    expect(VoiceGateCheckResponseInboundSchema.parse(pending)).toEqual(pending);
    // A pending answer allows no risk but "destructive", although "reversible" is a valid level in
    // an answer that allows the command.
    expect(VoiceGateCheckResponseInboundSchema.safeParse({ ...pending, risk: 'reversible' }).success).toBe(false);

    // The code is not among the three the strict schema lists. Only the inbound form, which widens
    // the code to text, can read this denial.
    const denial = { decision: 'deny', code: 'QUIET_HOURS' };
    expect(VoiceGateCheckResponseInboundSchema.parse(denial)).toEqual(denial);
    expect(VoiceGateCheckResponseSchema.safeParse(denial).success).toBe(false);
});

describe('configuration', () => {
    // Meets every rule for secrets as it stands, which the first row with no changes confirms.
    const secret = {
        key: 'cloud',
        label: 'Key',
        status: 'ok',
        secret: true,
        value: 'configured',
        active_source: 'env',
    };

    // In the last row the source "env" stays from the base item, so changing the value to
    // "missing" is enough to make the two contradict each other.
    it.each([
        [{}, ''],
        [{ choices: ['a'] }, 'secret_item_must_not_carry_choices'],
        [{ value: 'hunter2' }, 'secret_value_must_be_configured_or_missing'],
        [{ active_source: undefined }, 'active_source_required_when_configured'],
        [{ value: 'missing' }, 'active_source_forbidden_when_missing'],
    ])('holds a secret item to its rules: %o', (fields, message) => {
        const report = { items: [{ ...secret, ...fields }] };
        expect(objection(ConfigReportSchema, report)).toBe(message);
        // The same report must be readable when it comes in, even where the strict schema objects.
        expect(objection(ConfigReportInboundSchema, report)).toBe('');
    });

    it('reads what other versions report', () => {
        const item = { key: 'engine', value: 'x', status: 'busy', unit: 'ms' };
        const report = { items: [item, { ...item, label: 7 }], page: 1 };
        // A label that is absent and one of the wrong type both read as an empty string, while the
        // unknown fields `unit` and `page` survive.
        const read = {
            items: [
                { ...item, label: '' },
                { ...item, label: '' },
            ],
            page: 1,
        };
        expect(ConfigReportInboundSchema.parse(report)).toStrictEqual(read);
        expect(ConfigSetResponseInboundSchema.parse({ executed: true, report })).toStrictEqual({
            executed: true,
            report: read,
        });
        // The key has no such fallback: one item without it makes the whole report unreadable.
        expect(ConfigReportInboundSchema.safeParse({ items: [{ ...item, key: undefined }] }).success).toBe(false);
    });

    // An empty list is refused, and so is an empty value, unless the item is marked secret.
    it.each([
        [[], /expected/],
        [[{ key: 'a', value: '' }], /^non_secret_value_must_be_non_empty$/],
        [[{ key: 'a', value: '', secret: true }], /^$/],
    ])('changes %o', (items, message) => {
        expect(objection(ConfigSetParamsSchema, { msg_id: 'm', items })).toMatch(message);
    });
});
