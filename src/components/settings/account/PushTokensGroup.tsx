/*
 * Lists the push tokens registered for the account and lets the person delete those of other
 * devices. The list comes from the push state of the parent, and a deletion goes from the
 * confirmation through deleteToken to a reload of that same state. Until a list has been told, one
 * row stands in its place, either loading or offering another try.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { useAuth } from '@/auth/AuthContext';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { getCurrentPushDeviceMetadata } from '@/sync/relay/push/pushRegistration';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { confirmTokenDeletion, deleteToken } from './pushActions';
import { buildPushTokenSubtitle, formatPushTokenFingerprint } from './pushTexts';
import type { PushState } from './usePushState';

/** All rows are drawn at once, so there is a limit. The tokens beyond it show as others are deleted. */
const MOST_ROWS = 100;

export function PushTokensGroup({ push }: { push: PushState }) {
    const { credentials } = useAuth();
    const { tokens, currentToken, isLoading, reload } = push;
    // The function itself is passed, so React calls it on the first render and keeps the labels
    // for as long as the group is mounted.
    const [{ deviceLabel, appLabel }] = useState(getCurrentPushDeviceMetadata);
    // The token being deleted, or null. Its row shows the spinner while every row is disabled, so
    // deletions run one at a time.
    const [deleting, setDeleting] = useState<string | null>(null);
    const remove = async (token: string) => {
        if (!credentials || !(await confirmTokenDeletion(token))) return;
        setDeleting(token);
        // Ends after the reload as well, so the spinner stays until the list has been asked for
        // again. A failure is told inside and does not reject, which is why the reset below needs
        // no finally.
        await deleteToken(credentials, token, push);
        setDeleting(null);
    };
    // Null means that no list has arrived since the screen was mounted. A later failed reload
    // keeps the known list, so it does not lead back here. If the line is down at the start,
    // nothing is loading and the row for another try shows at once.
    if (!tokens) {
        return (
            <ItemGroup>
                {isLoading ? (
                    <Item title={t('common.loading')} loading />
                ) : (
                    <Item
                        title={t('settingsAccount.pushLoadFailed')}
                        titleLines={2}
                        subtitle={t('errors.tryAgain')}
                        showChevron={false}
                        onPress={reload}
                    />
                )}
            </ItemGroup>
        );
    }
    // The title counts every token, also those past the row limit: with 130 tokens it says 130
    // above 100 rows.
    return (
        <ItemGroup
            title={t('settingsAccount.registeredTokensTitle', { count: tokens.length })}
            footer={t('settingsAccount.pushRegisteredTokensFooter')}
        >
            {tokens.length === 0 ? (
                <Item title={t('settingsAccount.pushNoTokens')} subtitle={t('settingsAccount.pushNoTokensSubtitle')} />
            ) : null}
            {tokens.slice(0, MOST_ROWS).map((record) => {
                const { id, token } = record;
                const isCurrentDevice = token === currentToken;
                const device = { isCurrentDevice, currentDeviceLabel: deviceLabel, currentAppLabel: appLabel };
                // The row of this device gets its token to copy and no onPress, so it can't be
                // deleted from here. The other rows get the deletion instead.
                return (
                    <Item
                        key={id}
                        title={formatPushTokenFingerprint(token)}
                        subtitle={buildPushTokenSubtitle(record, device)}
                        subtitleLines={0}
                        subtitleStyle={styles.facts}
                        loading={token === deleting}
                        disabled={deleting !== null}
                        showChevron={false}
                        {...(isCurrentDevice
                            ? { icon: <RowIcon name="phone-portrait-outline" />, detail: 'This device', copy: token }
                            : { icon: <RowIcon name="trash-outline" tone="danger" />, onPress: () => remove(token) })}
                        detailStyle={styles.facts}
                    />
                );
            })}
        </ItemGroup>
    );
}

// Small enough for each fact to keep to its line.
const styles = StyleSheet.create({ facts: { fontSize: 12, lineHeight: 18, letterSpacing: 0 } });
