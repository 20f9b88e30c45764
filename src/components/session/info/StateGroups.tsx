/*
 * Shows what is known of a session as three groups of rows: its metadata, the state of its agent
 * and its current activity. The components keep no state; they turn the records they are given
 * into text, mostly with the formatters of sessionFacts, and leave out rows that have nothing to
 * tell. In the metadata group, whether the session has a Kez identity decides which rows can
 * appear. The two rows at the end of that group are buttons that copy the session's data to the
 * clipboard.
 */
import type { IconName } from '@/components/kit/Icon';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import {
    copySessionMetadataAndLogsToClipboard,
    copySessionMetadataToClipboard,
} from '@/hooks/session/copySessionMetadata';
import { getKezIdentity } from '@/sync/agents/kezStatus';
import type { Session } from '@/sync/records';
import { t } from '@/text/t';
import { formatDateTime } from '@/utils/formatDateTime';
import { formatOSPlatform } from '@/utils/osPlatform';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import type { AgentState } from '@/wire/agentState';
import type { Metadata } from '@/wire/metadata';
import { InfoRow } from './InfoRow';
import {
    describeActivity,
    formatDangerouslySkipPermissionsMetadata,
    formatProvider,
    formatSandboxMetadata,
} from './sessionFacts';

/**
 * Null and undefined read as "no", so a flag that was never reported looks the same as one that is
 * false.
 */
const yesOrNo = (isSo: boolean | null | undefined) => t(isSo ? 'common.yes' : 'common.no');

/**
 * Only a string makes a row, which lets callers write a condition with && and pass on the false or
 * null it leaves. An empty string is still a string and gives a row without a value, so callers
 * that may hold one have to turn it into null first.
 */
const fact = (title: string, icon: IconName, value: string | false | null | undefined) =>
    typeof value === 'string' ? <InfoRow title={title} subtitle={value} icon={icon} color="violet" /> : null;

export function MetadataGroup({
    session,
    metadata,
    isOutdated,
}: {
    session: Session;
    metadata: Metadata;
    isOutdated: boolean;
}) {
    const { homeDir, client, sandbox, hostPid, jorviHomeDir, version } = metadata;
    // Empty for a session without a Kez identity. With one, the Client row appears, and the Model
    // row if a model name is known; without one, the rows on the sandbox and on skipped
    // permissions appear instead.
    const kez = getKezIdentity(metadata);
    // Worked out for every session, but shown only where there is no Kez identity. The sandbox
    // goes in as well, because for one flavor an enabled sandbox settles the answer when neither
    // flag nor mode does.
    const skips = formatDangerouslySkipPermissionsMetadata(
        metadata.dangerouslySkipPermissions,
        metadata.flavor,
        session.permissionMode,
        sandbox,
    );
    // The client's parts are joined without gaps: no name and version 1.2 give "Kez 1.2", and a
    // name without a version stands alone. An empty model name becomes null, and a missing process
    // ID or home folder drops its row.
    return (
        <ItemGroup title={t('sessionInfo.metadata')}>
            {fact(t('sessionInfo.host'), 'desktop-outline', metadata.host)}
            {fact(t('sessionInfo.path'), 'folder-outline', formatPathRelativeToHome(metadata.path, homeDir))}
            {version ? (
                <InfoRow
                    title={t('sessionInfo.cliVersion')}
                    subtitle={version}
                    detail={isOutdated ? '\u26A0\uFE0F' : undefined}
                    icon="pricetag-outline"
                    color={isOutdated ? 'orange' : 'violet'}
                />
            ) : null}
            {fact(
                t('sessionInfo.operatingSystem'),
                'hardware-chip-outline',
                metadata.os ? formatOSPlatform(metadata.os) : null,
            )}
            {fact('Client', 'apps-outline', kez && [client?.name ?? 'Kez', client?.version].filter(Boolean).join(' '))}
            {fact(t('sessionInfo.aiProvider'), 'sparkles-outline', formatProvider(metadata))}
            {fact('Model', 'cube-outline', kez?.modelName || null)}
            {fact('Sandbox', 'shield-outline', !kez && formatSandboxMetadata(sandbox, homeDir))}
            {fact('Dangerously Skip Permissions', 'warning-outline', !kez && skips)}
            {fact(t('sessionInfo.processId'), 'terminal-outline', hostPid ? String(hostPid) : null)}
            {fact(
                t('sessionInfo.jorviHome'),
                'home-outline',
                jorviHomeDir ? formatPathRelativeToHome(jorviHomeDir, homeDir) : null,
            )}
            <InfoRow
                title={t('sessionInfo.copyMetadata')}
                icon="copy-outline"
                onPress={() => void copySessionMetadataToClipboard(session)}
            />
            <InfoRow
                title={`${t('sessionInfo.copyMetadata')}\n& Client Logs`}
                titleLines={3}
                icon="document-text-outline"
                onPress={() => void copySessionMetadataAndLogsToClipboard(session)}
            />
        </ItemGroup>
    );
}

export function AgentStateGroup({ agentState }: { agentState: AgentState }) {
    // Requests are held in an object by key, so the number of keys is the number of pending
    // requests. A missing object counts as 0, which hides the row.
    const requests = Object.keys(agentState.requests ?? {}).length;
    return (
        <ItemGroup title={t('sessionInfo.agentState')}>
            <InfoRow
                title={t('sessionInfo.controlledByUser')}
                detail={yesOrNo(agentState.controlledByUser)}
                icon="person-outline"
                color="orange"
            />
            {requests > 0 ? (
                <InfoRow
                    title={t('sessionInfo.pendingRequests')}
                    detail={String(requests)}
                    icon="hourglass-outline"
                    color="orange"
                />
            ) : null}
        </ItemGroup>
    );
}

/**
 * The time in thinkingAt is read only while thinking is true. Without metadata describeActivity
 * returns an empty list, so the first row stands alone. Its titles are fixed and differ from each
 * other, which makes them fit as keys.
 */
export function ActivityGroup({ session: { thinking, thinkingAt, metadata } }: { session: Session }) {
    return (
        <ItemGroup title={t('sessionInfo.activity')}>
            <InfoRow
                title={t('sessionInfo.thinking')}
                detail={yesOrNo(thinking)}
                icon="bulb-outline"
                color={thinking ? 'yellow' : 'grey'}
            />
            {thinking ? (
                <InfoRow
                    title={t('sessionInfo.thinkingSince')}
                    subtitle={formatDateTime(thinkingAt)}
                    icon="timer-outline"
                    color="yellow"
                />
            ) : null}
            {describeActivity(metadata?.activity).map((row) => (
                <InfoRow key={row.title} {...row} color="violet" />
            ))}
        </ItemGroup>
    );
}
