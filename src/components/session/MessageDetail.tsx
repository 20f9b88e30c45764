/*
 * Shows a plain page with a fixed title; neither id is read.
 */
import { PlainPage } from '@/components/shell/PlainPage';

export function MessageDetail(_: { id: string; messageId: string }) {
    return <PlainPage title="session/[id]/message/[messageId]" />;
}
