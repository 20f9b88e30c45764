/*
 * Checks what a computer answers about its speech settings and builds what is sent to it. Answers
 * are parsed against the wire schemas without throwing, and each report passes through `screen`
 * before a caller gets it. The other functions look up items and map codes, statuses and choices
 * to a few known values, with a fallback for the rest.
 */
import type { Machine } from '@/sync/records';
import {
    type ConfigReport,
    ConfigReportInboundSchema,
    ConfigSecretValueSchema,
    type ConfigSetItem,
    ConfigSetParamsSchema,
    ConfigSetResponseInboundSchema,
} from '@/wire/machineConfig';

/** Reads and writes what is said with a computer about its speech engine. */

export const PROVIDER_KEY = 'voice.tts.provider';
export const TOKEN_KEY = 'voice.tts.doubao.token';

export type ConfigItem = ConfigReport['items'][number];
export type ConfigNotice = 'setInvalid' | 'setBusy' | 'setFailed' | 'envPriority';

interface ScreenedReport {
    report: ConfigReport;
    /** Whether an item was left out because the computer had told more about a secret than whether there is one. */
    droppedSecret: boolean;
}

export type ConfigSetOutcome =
    | ({ kind: 'executed' } & ScreenedReport)
    | { kind: 'rejected'; code: string; message?: string }
    | { kind: 'invalid' };

function screen(report: ConfigReport): ScreenedReport {
    // A secret item stays only if it offers no choices and its value fits
    // `ConfigSecretValueSchema`. Items not marked as secret stay as they are.
    const items = report.items.filter(
        ({ secret, choices, value }) =>
            !secret || (choices === undefined && ConfigSecretValueSchema.safeParse(value).success),
    );
    // Comparing lengths is enough, because `filter` can only remove: three items in and two out
    // set the flag.
    return { report: { ...report, items }, droppedSecret: items.length < report.items.length };
}

export function parseConfigReport(answer: unknown): ScreenedReport | null {
    const { data } = ConfigReportInboundSchema.safeParse(answer);
    // Null means that the answer did not fit the schema. A report that lost all its items is still
    // returned, with an empty list.
    return data ? screen(data) : null;
}

export function parseConfigSetResponse(answer: unknown): ConfigSetOutcome {
    const { data } = ConfigSetResponseInboundSchema.safeParse(answer);
    // Kept apart from `rejected`, because without a readable answer there is no code to map to a
    // notice.
    if (!data) return { kind: 'invalid' };
    return data.executed
        ? { kind: 'executed', ...screen(data.report) }
        : { kind: 'rejected', code: data.code, message: data.message };
}

/** Throws for items that no computer would accept. */
export function buildConfigSetParams(messageId: string, items: ConfigSetItem[]) {
    return ConfigSetParamsSchema.parse({ msg_id: messageId, items });
}

export function configSetErrorToNoticeKey(code: string): ConfigNotice {
    if (code === 'CONFIG_INVALID') return 'setInvalid';
    // Unknown codes end as `setFailed`. `envPriority` never comes from here, as no code maps to
    // it.
    return code === 'AGENT_BUSY' ? 'setBusy' : 'setFailed';
}

export function findItem(report: ConfigReport | null | undefined, key: string): ConfigItem | undefined {
    return report?.items.find((item) => item.key === key);
}

export function isConfigCapable(metadata: Machine['metadata'] | undefined): boolean {
    // Missing metadata or a missing feature list counts as not capable.
    return metadata?.features?.includes('config') ?? false;
}

export function itemStatusKind(status: string): 'ok' | 'needs_key' | 'error' {
    // A status that is not known here counts as an error.
    return status === 'ok' || status === 'needs_key' ? status : 'error';
}

export function providerChoiceToLabelKey(choice: string): 'providerLocal' | 'providerCloudDoubao' | null {
    if (choice === 'local') return 'providerLocal';
    // Null stands for an engine without a label here, so callers need a text of their own for it.
    return choice === 'cloud.doubao' ? 'providerCloudDoubao' : null;
}

/** Whether the computer takes the secret from an environment variable, which overrules the stored one. */
export function shouldShowEnvPriority(report: ConfigReport | null | undefined, key: string): boolean {
    const item = findItem(report, key);
    // Comparing with `true` makes a missing item give false instead of undefined.
    return item?.secret === true && item.value === 'configured' && item.active_source === 'env';
}
