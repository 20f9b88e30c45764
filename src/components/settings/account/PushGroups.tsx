/*
 * Draws the upper part of the push notification settings: the permission of this device, a row
 * that asks for it and a row that registers the device afresh, with the list of registered tokens
 * below. A single usePushState call feeds every row, and the same push object goes to both actions
 * and to PushTokensGroup. An action therefore writes the new permission or reloads the list
 * through that object, and the rows redraw from it.
 */
import { useAuth } from '@/auth/AuthContext';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { useJorviAction } from '@/hooks/useJorviAction';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { PushTokensGroup } from './PushTokensGroup';
import { registerAgain, requestPermission } from './pushActions';
import { formatPushPermissionLabel, formatPushPermissionSubtitle, formatPushTokenFingerprint } from './pushTexts';
import { usePushState } from './usePushState';

export function PushGroups() {
    const { credentials } = useAuth();
    // Called once and handed down. A second call in PushTokensGroup would hold its own list, so a
    // reload after registering here would not reach the rows there.
    const push = usePushState(credentials);
    const { permission, currentToken } = push;
    const [isRequesting, request] = useJorviAction(() => requestPermission(credentials, push));
    const [isRegistering, register] = useJorviAction(() => registerAgain(credentials, push));
    // Holds both action rows back until the permission is read, because with null the request row
    // falls to its text about opening the settings, which may turn out wrong. Without credentials
    // both actions return at once and say nothing, so a press would seem to do nothing.
    const mustWait = !permission || !credentials;
    return (
        <>
            <ItemGroup
                title={t('settingsAccount.pushNotificationsTitle')}
                footer={t('settingsAccount.pushTokensFooter')}
            >
                <Item
                    title={t('settingsAccount.pushPermission')}
                    subtitle={formatPushPermissionSubtitle(permission)}
                    subtitleLines={0}
                    detail={formatPushPermissionLabel(permission)}
                    icon={<RowIcon name="notifications-outline" />}
                    loading={!permission}
                />
                <Item
                    title={t('settingsAccount.pushRequestAgain')}
                    subtitle={
                        permission?.canAskAgain
                            ? t('settingsAccount.pushRequestAgainCanAsk')
                            : t('settingsAccount.pushRequestAgainOpenSettings')
                    }
                    icon={<RowIcon name="shield-checkmark-outline" />}
                    loading={isRequesting}
                    disabled={isRequesting || mustWait}
                    showChevron={false}
                    onPress={request}
                />
                <Item
                    title={t('settingsAccount.pushReRegister')}
                    subtitle={
                        currentToken
                            ? `Current token ${formatPushTokenFingerprint(currentToken)}`
                            : t('settingsAccount.pushReRegisterSubtitle')
                    }
                    icon={<RowIcon name="refresh-outline" />}
                    loading={isRegistering}
                    disabled={isRegistering || mustWait}
                    showChevron={false}
                    onPress={register}
                />
            </ItemGroup>
            <PushTokensGroup push={push} />
        </>
    );
}
