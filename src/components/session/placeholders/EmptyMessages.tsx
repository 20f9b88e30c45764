/*
 * Fills the place of a transcript without messages with the computer, the folder and the age of
 * the session. While it is mounted, useSearchOlderPages loads older pages in the background and
 * reports how far it is. OlderMessages turns that report into a text, a spinner or a button, and
 * the button's press goes back to the hook, which then carries on.
 */
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Icon } from '@/components/kit/Icon';
import { Spinner } from '@/components/kit/Spinner';
import { scaledLines } from '@/components/kit/scaledLines';
import { Text } from '@/components/kit/Text';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useAgingText } from '@/hooks/useAgingText';
import { nameAmongSeveral } from '@/sync/machines/machineChoices';
import type { Session } from '@/sync/records';
import { formatRelativeTime } from '@/sync/sessions/lastSeen';
import { t } from '@/text/t';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import { getOSIcon } from './osIcon';
import { placeholderStyles } from './placeholderStyles';
import { type OlderPages, useSearchOlderPages } from './useSearchOlderPages';

/** A session with nothing to read yet: where it runs and since when. It searches for older messages by itself. */
export function EmptyMessages({ session }: { session: Session }) {
    // Without metadata all five are undefined: the name and the path are left out, unless the
    // machine list supplies a name, and the icon falls back to the chip.
    const { os, host, path, homeDir, machineId } = session.metadata ?? {};
    // The name from the machine list comes before the host name in the metadata.
    const computerName = nameAmongSeveral(useMachineChoices(), machineId) ?? host;
    const older = useSearchOlderPages(session.id);
    const age = useAgingText(() => formatRelativeTime(session.createdAt));
    return (
        <View style={placeholderStyles.column}>
            <Icon name={getOSIcon(os)} size={72} style={placeholderStyles.icon} />
            {computerName ? (
                <Text numberOfLines={scaledLines(2)} style={placeholderStyles.title}>
                    {computerName}
                </Text>
            ) : null}
            {path ? (
                <Text numberOfLines={scaledLines(3)} style={placeholderStyles.line}>
                    {formatPathRelativeToHome(path, homeDir)}
                </Text>
            ) : null}
            <View style={styles.state}>
                <OlderMessages older={older} />
            </View>
            <Text style={placeholderStyles.line}>{`Created ${age}`}</Text>
        </View>
    );
}

function OlderMessages({ older }: { older: OlderPages }) {
    // The hook reports "none" as soon as there are no older pages, even after a failure, so a
    // retry button never stands where nothing is left to load.
    switch (older.kind) {
        case 'none':
            return <Text style={styles.nothing}>{t('components.emptyMessages.noMessagesYet')}</Text>;
        case 'loading':
            return <Spinner />;
        case 'error':
            // Clears the failure, which lets the hook's effect ask for the page again.
            return <RoundButton size="small" display="inverted" title={t('common.retry')} onPress={older.goOn} />;
        case 'limit':
            // Shown after five loaded pages. Pressing it sets the count back to 0 and allows five
            // more.
            return <RoundButton size="small" display="inverted" title={t('common.loadMore')} onPress={older.goOn} />;
    }
}

/**
 * The minimum height keeps the line below from jumping much when spinner, text and button take
 * each other's place.
 */
const styles = StyleSheet.create((theme) => ({
    state: { minHeight: 32, marginTop: 16, justifyContent: 'center' },
    nothing: { fontSize: 20, lineHeight: 26, textAlign: 'center', color: theme.colors.textSecondary },
}));
