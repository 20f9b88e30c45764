import type { z } from 'zod';
import { nullishText } from '@/wire/fields';
import { MessageMetaSchema as WireMessageMetaSchema } from '@/wire/messageMeta';

/** The options of a transcript record, including the service tier, which only this app's own messages have. */
export const MessageMetaSchema = WireMessageMetaSchema.extend({ serviceTier: nullishText });
export type MessageMeta = z.infer<typeof MessageMetaSchema>;
