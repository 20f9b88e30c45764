import type { z } from 'zod';
import { nullishText } from '@/wire/fields';
import { MessageMetaSchema as WireMessageMetaSchema } from '@/wire/messageMeta';

/** The options of a transcript record, with the service tier that this app's own messages carry besides. */
export const MessageMetaSchema = WireMessageMetaSchema.extend({ serviceTier: nullishText });
export type MessageMeta = z.infer<typeof MessageMetaSchema>;
