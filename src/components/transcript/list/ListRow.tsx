/*
 * Picks the view for one entry of the transcript by the type of its item: the newest end, a header
 * of a work group, or a message. `memo` compares props by identity, so changed content appears
 * only if the list passes a new item object. The values that the two row hooks return for the
 * item's id reach a message's view through context.
 */
import { memo } from 'react';
import { View } from 'react-native';
import { DiffSyntaxCell } from '@/components/diff/colouring/DiffSyntaxCell';
import { OpensLines } from '@/components/diff/OpensLines';
import { GroundContext } from '@/components/kit/decision/ground';
import { Guard } from '@/components/kit/Guard';
import type { SyntaxViewport } from '@/diff/colouring/SyntaxViewport';
import { t } from '@/text/t';
import type { Metadata } from '@/wire/metadata';
import { MessageView } from '../messages/MessageView';
import { Notice } from '../messages/Notice';
import { useRowGround } from '../scroll/useRowGround';
import { useRowOpening } from '../scroll/useRowOpening';
import { AgentWorkGroupHeader } from '../turns/AgentWorkGroupHeader';
import { ChatFooter } from './ChatFooter';
import type { ListItem, WorkHeader } from './listItems';

interface Props {
    item: ListItem;
    sessionId: string;
    metadata: Metadata | null;
    viewport: SyntaxViewport;
    /** The row is drawn only to learn its height. */
    isMeasured: boolean;
    onToggle: (header: WorkHeader) => void;
}

const newestEnd = { paddingBottom: 8 };
const cannotShow = () => <Notice text={t('message.cannotShow')} />;

export const ListRow = memo(({ item, sessionId, metadata, viewport, isMeasured, onToggle }: Props) => {
    // Both hooks run ahead of the switch, though only messages use their values, because React
    // needs the same hooks in the same order at each render.
    const ground = useRowGround(item.id);
    const opensLines = useRowOpening(item.id);
    switch (item.type) {
        case 'newest-end':
            return (
                <View style={newestEnd}>
                    <ChatFooter controlledByUser={item.controlledByUser} />
                </View>
            );
        // An open group has two of these rows, `leading` and `trailing`, with the same group.
        // Either one hands its whole item to `onToggle`, which reads `id`, `isOpen` and `group`
        // from it.
        case 'work-header':
            return (
                <AgentWorkGroupHeader
                    group={item.group}
                    expanded={item.isOpen}
                    placement={item.placement}
                    onToggle={() => onToggle(item)}
                />
            );
        // `resetKey` is the message object and not its id, so it also changes when the store
        // replaces a message under the same id.
        case 'message':
            return (
                <Guard resetKey={item.message} fallback={cannotShow}>
                    <DiffSyntaxCell viewport={viewport} itemKey={item.id} enabled={!isMeasured}>
                        <GroundContext value={ground}>
                            <OpensLines value={opensLines}>
                                <MessageView
                                    message={item.message}
                                    metadata={metadata}
                                    sessionId={sessionId}
                                    copyText={item.copyText}
                                />
                            </OpensLines>
                        </GroundContext>
                    </DiffSyntaxCell>
                </Guard>
            );
    }
});
