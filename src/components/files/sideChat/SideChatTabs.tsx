/*
 * Draws a scrolling strip with a tab for each side chat, each with a part that selects and a
 * button that closes. Selecting and closing go back to the owner of the controls by chat id. Each
 * tab also reports its layout under its id to useTabScroll, which is given the active id and
 * supplies the ref and props of the strip.
 */
import { type GestureResponderEvent, Pressable, View, type ViewProps } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { touchMargin } from '@/components/kit/buttons/touchMargin';
import { useDecision } from '@/components/kit/decision/useDecision';
import { HorizontalScrollView } from '@/components/kit/HorizontalScrollView';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { useTabScroll } from '@/components/session/tabs/useTabScroll';
import { t } from '@/text/t';
import { IconButton } from '../IconButton';
import { sideChatLabel } from './sideChats';
import type { SideChatControls } from './useSideChats';

/**
 * The added type narrows the active id to a string, so the caller has to settle null first.
 * SideChatPanel does this by putting the id of the chat it really shows after the spread controls.
 */
export function SideChatTabs(controls: SideChatControls & { activeSideChatId: string }) {
    const { parentId, sideChats, activeSideChatId, onSelectSideChat, onCloseSideChat } = controls;
    const { ref, row, onTabLayout } = useTabScroll(parentId, activeSideChatId);
    // When a chat ends, others move to its place.
    const { whenMeant } = useDecision(String(sideChats.length));
    // Tabs are keyed by chat id and not by position. When the first of three chats ends, the other
    // two keep their own views, though a label without a summary changes from number 2 to number
    // 1.
    return (
        <HorizontalScrollView
            {...row}
            ref={ref}
            showsHorizontalScrollIndicator={false}
            contentContainerStyle={styles.strip}
        >
            {sideChats.map((chat, position) => (
                <SideChatTab
                    key={chat.id}
                    label={sideChatLabel(chat, position)}
                    isActive={chat.id === activeSideChatId}
                    onSelect={() => onSelectSideChat(chat.id)}
                    onClose={whenMeant(() => onCloseSideChat(chat.id))}
                    onLayout={(event) => onTabLayout(chat.id, event)}
                />
            ))}
        </HorizontalScrollView>
    );
}

interface TabProps extends Pick<ViewProps, 'onLayout'> {
    label: string;
    isActive: boolean;
    onSelect: () => void;
    /**
     * Takes the press event because the handler that whenMeant returns is passed straight to the
     * button.
     */
    onClose: (press: GestureResponderEvent) => void;
}

function SideChatTab({ label, isActive, onSelect, onClose, onLayout }: TabProps) {
    // Shared by the icon and the label, so that both change together when the tab becomes active.
    const tone = isActive ? styles.strong : styles.calm;
    return (
        <View style={[styles.tab, isActive && styles.active]} onLayout={onLayout}>
            <Pressable role="button" aria-current={isActive} style={styles.select} onPress={onSelect}>
                <Icon font="Octicons" name="comment-discussion" size={12} style={tone} />
                <Text numberOfLines={1} style={[styles.label, tone]}>
                    {label}
                </Text>
            </Pressable>
            <IconButton icon="x" label={t('sideChat.close')} hitSlop={6} style={styles.close} onPress={onClose} />
        </View>
    );
}

/**
 * A tab is at most 140 wide. Its selecting part and label may shrink, so a long title is cut while
 * the close button keeps its 32. With a hitSlop of 6 on both sides that button reaches 32 + 12 =
 * 44, the height of the selecting part; change the two sixes together.
 */
const styles = StyleSheet.create((theme) => ({
    strip: { gap: 4, paddingHorizontal: 8 },
    tab: { maxWidth: 140, flexDirection: 'row', alignItems: 'center', borderRadius: 10 },
    active: { backgroundColor: theme.colors.surfaceSelected },
    select: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 6, height: 44, paddingLeft: 10 },
    label: { flexShrink: 1, fontSize: 13 },
    strong: { color: theme.colors.text },
    calm: { color: theme.colors.textSecondary },
    close: { width: 32, height: 32, ...touchMargin(6) },
}));
