import { z } from 'zod';
import { filledText, number, off, on, optionalFlag, optionalText, text, texts } from './fields';
import { KezBotSchema } from './kezMetadata';

/**
 * Parts of a session's metadata that a Kez harness writes, as this app reads them. An older or newer harness may leave
 * out any member, so each has a default.
 */

/** Describes a provider, a project or a workspace. */
export const namedSchema = z.looseObject({ id: text, kind: optionalText, name: optionalText });

export const botSchema = KezBotSchema.partial().extend({ id: filledText });

const none = number.default(0);

export const activitySchema = z.looseObject({
    subagents: z.looseObject({ running: none, queued: none, total: none }).prefault({}),
    workflows: z.looseObject({ running: none, total: none }).prefault({}),
    processes: z.looseObject({ running: none }).prefault({}),
    tasks: z.looseObject({ pending: none, inProgress: none, completed: none, total: none }).prefault({}),
});

export const capabilitiesSchema = z.looseObject({
    abort: off,
    /**
     * Without limits here, the harness itself decides what it takes. A media type that ends in "/*" accepts every
     * subtype.
     */
    attachments: z
        .looseObject({
            enabled: off,
            maxBytes: number.default(Number.MAX_SAFE_INTEGER),
            mediaTypes: texts.default(() => ['image/*']),
        })
        .prefault({}),
    files: z.looseObject({ browse: off, read: off, search: off, write: off }).prefault({}),
    modelSelection: on,
    reasoningSelection: on,
    permissionModeSelection: on,
    resume: off,
    /** The session operations that the harness answers. */
    rpcMethods: texts.default(() => []),
    shell: off,
    /** New messages are taken while a turn runs. */
    steering: off,
    /** The harness reports the acceptance of each message. */
    messageReceipts: optionalFlag,
});
