import { sanitizeDiagnosticText } from '@/utils/errors/diagnosticText';
import { defined } from '@/utils/values/defined';

const LEGS = ['request-upload', 'blob-upload', 'request-download', 'blob-download', 'decrypt-render'] as const;
const METHODS = ['GET', 'POST', 'PUT'] as const;
const TARGETS = ['jorvi-api', 'external-storage', 'unknown'] as const;

/** The step of a transfer that failed. */
export type AttachmentTransferLeg = (typeof LEGS)[number];
type AttachmentTransferMethod = (typeof METHODS)[number];
/** The account's relay, or another host to which the relay has referred. */
export type AttachmentTransferTarget = (typeof TARGETS)[number];

/** What may be logged about a failed transfer. Its texts contain no secrets any more. */
export interface AttachmentDiagnostic {
    leg?: AttachmentTransferLeg;
    method?: AttachmentTransferMethod;
    host?: string;
    target?: AttachmentTransferTarget;
    status?: number;
    statusText?: string;
    message?: string;
    /** A short code that the caller gives for the cause. */
    reason?: string;
}

export interface AttachmentFailure {
    leg: AttachmentTransferLeg;
    method?: AttachmentTransferMethod;
    url?: string;
    serverUrl?: string;
    response?: { status: number; statusText: string };
    message?: string;
    reason?: string;
}

const BRAND = 'isAttachmentDiagnosticError';

/** An error whose message and diagnostic may be logged as they are. */
export class AttachmentDiagnosticError extends Error {
    override readonly name = 'AttachmentDiagnosticError';
    readonly diagnostic: Readonly<AttachmentDiagnostic>;
    /** Identifies these errors if the class was loaded twice, where `instanceof` fails. */
    readonly [BRAND] = true;

    constructor(message: string | undefined, diagnostic: AttachmentDiagnostic) {
        super(sanitizeDiagnosticText(message) ?? '');
        this.diagnostic = Object.freeze(sanitizeAttachmentDiagnostic(diagnostic));
    }
}

export function createAttachmentDiagnostic(failure: AttachmentFailure): AttachmentDiagnostic {
    const { leg, method, url, serverUrl, response, message, reason } = failure;
    return defined({
        leg,
        method,
        host: safeHost(url),
        target: url || serverUrl ? classifyAttachmentTransferTarget(url, serverUrl) : undefined,
        status: response?.status,
        statusText: sanitizeDiagnosticText(response?.statusText),
        message: sanitizeDiagnosticText(message),
        reason: sanitizeDiagnosticText(reason),
    });
}

export function createAttachmentDiagnosticError(
    message: string,
    failure: AttachmentFailure,
): AttachmentDiagnosticError {
    return new AttachmentDiagnosticError(message, createAttachmentDiagnostic(failure));
}

/** Checks every field again, because a diagnostic may come from anywhere. */
export function sanitizeAttachmentDiagnostic(diagnostic: AttachmentDiagnostic): AttachmentDiagnostic {
    const { leg, method, host, target, status, statusText, message, reason } = diagnostic;
    return defined({
        leg: oneOf(LEGS, leg),
        method: oneOf(METHODS, method),
        host: safeHost(host),
        target: oneOf(TARGETS, target),
        status: typeof status === 'number' ? status : undefined,
        statusText: sanitizeDiagnosticText(statusText),
        message: sanitizeDiagnosticText(message),
        reason: sanitizeDiagnosticText(reason),
    });
}

export function isAttachmentDiagnostic(value: unknown): value is AttachmentDiagnostic {
    if (typeof value !== 'object' || value === null) return false;
    const { leg, method, host, target, status, statusText, message, reason } = value as Record<string, unknown>;
    return (
        oneOf(LEGS, leg) !== undefined &&
        (method === undefined || oneOf(METHODS, method) !== undefined) &&
        (target === undefined || oneOf(TARGETS, target) !== undefined) &&
        (status === undefined || typeof status === 'number') &&
        [host, statusText, message, reason].every((text) => text === undefined || typeof text === 'string')
    );
}

export function getAttachmentDiagnostic(error: unknown): AttachmentDiagnostic | undefined {
    if (typeof error !== 'object' || error === null) return undefined;
    const { [BRAND]: isBranded, diagnostic } = error as Partial<Record<typeof BRAND | 'diagnostic', unknown>>;
    const isKnown =
        error instanceof AttachmentDiagnosticError || (isBranded === true && isAttachmentDiagnostic(diagnostic));
    return isKnown ? sanitizeAttachmentDiagnostic(diagnostic as AttachmentDiagnostic) : undefined;
}

/** The diagnostic as it is logged, with what is known of the client. */
export function formatAttachmentDiagnosticForLog(
    diagnostic: AttachmentDiagnostic,
    { platform, client }: { platform?: string; client?: string } = {},
): AttachmentDiagnostic & { platform?: string; client?: string } {
    return defined({
        ...sanitizeAttachmentDiagnostic(diagnostic),
        platform: sanitizeDiagnosticText(platform),
        client: sanitizeDiagnosticText(client),
    });
}

export function errorMessageFromUnknown(error: unknown): string {
    return sanitizeDiagnosticText(error instanceof Error ? error.message : String(error));
}

export function classifyAttachmentTransferTarget(
    url: string | undefined,
    serverUrl: string | undefined,
): AttachmentTransferTarget {
    const host = sanitizeAttachmentUrlHost(url);
    const serverHost = sanitizeAttachmentUrlHost(serverUrl);
    if (!host || !serverHost) return 'unknown';
    return host === serverHost ? 'jorvi-api' : 'external-storage';
}

/** The host of an address, with its port. */
export function sanitizeAttachmentUrlHost(url: string | undefined): string | undefined {
    if (!url) return undefined;
    try {
        return new URL(url).host || undefined;
    } catch {
        return undefined;
    }
}

const SAFE_HOST = /^(?:localhost|\d{1,3}(?:\.\d{1,3}){3}|[a-z\d.-]+\.[a-z\d.-]+)(?::\d+)?$/i;

/** Reads the host from an address or a bare host. Undefined if it could contain more than a host's name. */
function safeHost(text: string | undefined): string | undefined {
    const trimmed = text?.trim() ?? '';
    const host = sanitizeAttachmentUrlHost(trimmed) ?? trimmed;
    return SAFE_HOST.test(host) ? host : undefined;
}

function oneOf<Value>(values: readonly Value[], value: unknown): Value | undefined {
    return values.find((known) => known === value);
}
