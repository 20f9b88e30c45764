/*
 * Shows the side chats of a session: the empty state if there are none, otherwise a toolbar with
 * tabs and the active conversation. The active chat is worked out here from the list and the
 * chosen id, and passed on to the tabs, the conversation and the full-window dialog. While that
 * dialog is in the modal stack, the conversation here is taken down.
 */
import { useIsFocused } from 'expo-router';
import { useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Modal } from '@/modal/Modal';
import { t } from '@/text/t';
import { IconButton } from '../IconButton';
import { EmbeddedSession } from './EmbeddedSession';
import { SideChatEmptyState } from './SideChatEmptyState';
import { SideChatModal } from './SideChatModal';
import { SideChatTabs } from './SideChatTabs';
import { activeSideChat } from './sideChats';
import type { SideChatControls } from './useSideChats';

export function SideChatPanel(controls: SideChatControls) {
    const active = activeSideChat(controls.sideChats, controls.activeSideChatId);
    // A chosen id of null, or one that is not in the list, falls back to the last chat, so this
    // case means that the list is empty.
    if (!active) return <SideChatEmptyState {...controls} />;
    const expand = () => Modal.show({ component: SideChatModal, props: { sessionId: active.id } });
    return (
        <>
            <View style={styles.toolbar}>
                <SideChatTabs {...controls} activeSideChatId={active.id} />
                <IconButton icon="screen-full" label={t('sideChat.expand')} onPress={expand} />
            </View>
            <SideChatConversation key={active.id} sessionId={active.id} />
        </>
    );
}

/**
 * Answers with a boolean, which useSyncExternalStore can compare by value: a stack change that
 * leaves the answer the same causes no new render.
 */
const isFullScreenOpen = () =>
    Modal.getStack().some((entry) => entry.type === 'custom' && entry.component === SideChatModal);

/**
 * Shows nothing while the chat is open over the whole window: two composers of one session would overwrite each other's
 * draft.
 */
function SideChatConversation({ sessionId }: { sessionId: string }) {
    const isFocused = useIsFocused();
    const isCovered = useSyncExternalStore(Modal.subscribe, isFullScreenOpen);
    return isCovered ? null : <EmbeddedSession sessionId={sessionId} active={isFocused} />;
}

const styles = StyleSheet.create({
    toolbar: { flexDirection: 'row', alignItems: 'center', paddingVertical: 4, paddingRight: 4 },
});
