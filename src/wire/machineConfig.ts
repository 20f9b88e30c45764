/*
 * Describes the calls in two strengths: strict schemas with closed sets of values, and inbound
 * ones that take any text as status, source or error code. Both kinds of report item share their
 * basic fields, so a change there reaches both. The exported report and response types come from
 * the inbound schemas, so code that uses them must cope with values outside the enums.
 */
import { z } from 'zod';
import { filledText, optionalFlag, optionalText, text } from './fields';

/** Parameters and answers of the calls that read and change a computer's voice configuration. */

const message = text.max(512).optional();

export const ConfigGetParamsSchema = z.looseObject({});

export const ConfigItemStatusSchema = z.enum(['ok', 'needs_key', 'error']);
export const ConfigActiveSourceSchema = z.enum(['env', 'file']);
/** What a computer reports in place of a secret. */
export const ConfigSecretValueSchema = z.enum(['configured', 'missing']);

const reportItemFields = {
    key: filledText,
    value: text,
    choices: z.array(filledText).optional(),
    secret: optionalFlag,
};

export const ConfigReportItemSchema = z
    .object({
        ...reportItemFields,
        label: text,
        status: ConfigItemStatusSchema,
        active_source: ConfigActiveSourceSchema.optional(),
    })
    .superRefine((item, context) => {
        // The rules below bind secrets alone; an absent flag counts as not secret. `refuse` adds
        // an issue without ending the check, so one item can collect several: a secret with the
        // value "abc" and choices gets two.
        if (item.secret !== true) return;
        const refuse = (message: string) => context.addIssue({ code: 'custom', message });
        if (item.choices !== undefined) refuse('secret_item_must_not_carry_choices');
        if (!ConfigSecretValueSchema.safeParse(item.value).success) {
            refuse('secret_value_must_be_configured_or_missing');
        }
        // A secret names its source exactly when it is configured: "configured" without a source
        // fails here, "missing" with "env" fails below. Other values were refused above and meet
        // neither condition.
        if (item.value === 'configured' && item.active_source === undefined) {
            refuse('active_source_required_when_configured');
        }
        if (item.value === 'missing' && item.active_source !== undefined) {
            refuse('active_source_forbidden_when_missing');
        }
    });

export const ConfigReportSchema = z.object({
    ref: optionalText,
    items: z.array(ConfigReportItemSchema),
});

/** Accepts what newer and older computers send. It does not hide secrets: whoever shows the item has to. */
export const ConfigReportItemInboundSchema = z.looseObject({
    ...reportItemFields,
    label: text.catch(''),
    status: text,
    active_source: optionalText,
});

export const ConfigReportInboundSchema = z.looseObject({
    ref: optionalText,
    items: z.array(ConfigReportItemInboundSchema),
});
export type ConfigReport = z.infer<typeof ConfigReportInboundSchema>;

/** An empty secret removes the stored one. */
export const ConfigSetItemSchema = z
    .object({ key: filledText, value: text, secret: optionalFlag })
    .refine((item) => item.secret === true || item.value !== '', 'non_secret_value_must_be_non_empty');
export type ConfigSetItem = z.infer<typeof ConfigSetItemSchema>;

/**
 * An empty list is refused. Repeated keys pass, since the items are checked one by one.
 */
export const ConfigSetParamsSchema = z.object({
    msg_id: filledText,
    items: z.array(ConfigSetItemSchema).min(1),
});

export const ConfigErrorCodeSchema = z.enum(['CONFIG_INVALID', 'AGENT_BUSY', 'INTERNAL']);

export const ConfigSetResponseSchema = z.discriminatedUnion('executed', [
    z.object({ executed: z.literal(true), report: ConfigReportSchema }),
    z.object({ executed: z.literal(false), code: ConfigErrorCodeSchema, message }),
]);
/**
 * `executed` picks the branch: true requires a report, false a code. A code outside the enum
 * passes here as plain text.
 */
export const ConfigSetResponseInboundSchema = z.discriminatedUnion('executed', [
    z.object({ executed: z.literal(true), report: ConfigReportInboundSchema }),
    z.object({ executed: z.literal(false), code: text, message }),
]);
export type ConfigSetResponse = z.infer<typeof ConfigSetResponseInboundSchema>;
