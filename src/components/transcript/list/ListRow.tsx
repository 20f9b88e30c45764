import { memo } from 'react';
import { View } from 'react-native';
import { DiffSyntaxCell } from '@/components/diff/DiffSyntaxCell';
import type { SyntaxViewport } from '@/components/diff/syntaxViewport';
import type { Metadata } from '@/wire/storageTypes';
import { MessageGuard } from '../messages/MessageGuard';
import { MessageView } from '../messages/MessageView';
import { AgentWorkGroupHeader } from '../turns/AgentWorkGroupHeader';
import type { AgentWorkGroupItem } from '../turns/groupMessages';
import { ChatFooter } from './ChatFooter';
import type { ListItem } from './listItems';

interface Props {
    item: ListItem;
    sessionId: string;
    metadata: Metadata | null;
    viewport: SyntaxViewport;
    /** Drawn only to learn its height. */
    isMeasured: boolean;
    onToggle: (group: AgentWorkGroupItem) => void;
}

export const ListRow = memo(({ item, sessionId, metadata, viewport, isMeasured, onToggle }: Props) => {
    switch (item.type) {
        case 'newest-end':
            return (
                <View style={{ paddingBottom: 8 + item.inset }}>
                    <ChatFooter controlledByUser={item.controlledByUser} />
                </View>
            );
        case 'work-header':
            return (
                <AgentWorkGroupHeader
                    group={item.group}
                    expanded={item.isOpen}
                    placement={item.placement}
                    onToggle={() => onToggle(item.group)}
                />
            );
        case 'message':
            return (
                <MessageGuard message={item.message}>
                    <DiffSyntaxCell viewport={viewport} itemKey={item.id} enabled={!isMeasured}>
                        <MessageView
                            message={item.message}
                            metadata={metadata}
                            sessionId={sessionId}
                            copyText={item.copyText}
                        />
                    </DiffSyntaxCell>
                </MessageGuard>
            );
    }
});
