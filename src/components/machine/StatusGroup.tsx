/*
 * Shows whether a computer can be reached, offers to stop its daemon, and lists the daemon's last
 * report. The state comes from two sources, the machine's record and the app's own line, and one
 * combined answer sets the colours and whether the stop row can be pressed.
 */
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { Spinner } from '@/components/kit/Spinner';
import type { Machine } from '@/sync/records';
import { isMachineOnline } from '@/sync/sessions/sessionState';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { formatDateTime } from '@/utils/formatDateTime';
import { fieldsOf } from '@/utils/values/fields';
import { Fact } from './Fact';

interface Props {
    machine: Machine;
    isStopping: boolean;
    onStop: () => void;
}

/** Whether the computer is there, and what its daemon last told of itself. */
export function StatusGroup({ machine, isStopping, onStop }: Props) {
    const isLineDown = useIsLineDown();
    // While the app's line is down the record cannot be relied on, so the machine does not count
    // as online whatever the record says.
    const isOnline = isMachineOnline(machine) && !isLineDown;
    const stopStyle = isOnline ? styles.stop : styles.quiet;
    const { pid, httpPort, startTime, startedWithCliVersion } = fieldsOf(machine.daemonState);
    // The label asks about the line first: with the line down, isOnline is false too, and the row
    // would otherwise read as offline. The facts below do not depend on isOnline, so they stay
    // when the computer is away.
    return (
        <ItemGroup>
            <Item
                title={t('machine.status')}
                detail={t(isLineDown ? 'status.lineDown' : isOnline ? 'status.online' : 'status.offline')}
                detailStyle={isOnline ? styles.online : styles.quiet}
            />
            <Item
                title={t('machine.stopDaemon')}
                titleStyle={stopStyle}
                icon={isStopping ? <Spinner /> : <Icon name="stop-circle" size={24} style={stopStyle} />}
                showChevron={false}
                disabled={!isOnline || isStopping}
                onPress={onStop}
            />
            <Fact title={t('machine.lastKnownPid')} value={textOf(pid)} isMono />
            <Fact title={t('machine.lastKnownHttpPort')} value={textOf(httpPort)} isMono />
            <Fact title={t('machine.startedAt')} value={formatDateTime(startTime)} />
            <Fact title={t('machine.cliVersion')} value={textOf(startedWithCliVersion)} isMono />
            <Fact title={t('machine.daemonStateVersion')} value={String(machine.daemonStateVersion)} />
        </ItemGroup>
    );
}

/** The daemon's state has not been checked, so a value may be of any type. */
function textOf(value: unknown): string | null {
    // A pid of 4711 becomes '4711'. A port of 0 becomes '0', which is not an empty string, so Fact
    // still shows it. An object, a boolean or a missing value becomes null, and its row is left
    // out.
    return typeof value === 'string' || typeof value === 'number' ? String(value) : null;
}

const styles = StyleSheet.create((theme) => ({
    online: { color: '#34C759' },
    stop: { color: '#FF9500' },
    quiet: { color: theme.colors.textSecondary },
}));
