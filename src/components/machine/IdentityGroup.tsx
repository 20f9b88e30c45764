/*
 * Shows what identifies a computer, as rows that can be copied. Fact drops a row without a value,
 * so a machine with null metadata still shows its id, last seen time and metadata version.
 */
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import type { Machine } from '@/sync/records';
import { t } from '@/text/t';
import { formatDateTime } from '@/utils/formatDateTime';
import { Fact } from './Fact';

export function IdentityGroup({ machine }: { machine: Machine }) {
    const { id, metadata, activeAt, metadataVersion } = machine;
    // Without a host name, or with an empty one, the id fills the host row too. It is then laid
    // out as a long value, below the title.
    return (
        <ItemGroup title={t('machine.machineGroup')}>
            <Fact title={t('machine.host')} value={metadata?.host || id} isLong={!metadata?.host} />
            <Fact title={t('machine.machineId')} value={id} isMono isLong />
            <Fact title={t('machine.username')} value={metadata?.username} />
            <Fact title={t('machine.homeDirectory')} value={metadata?.homeDir} isMono isLong />
            <Fact title={t('machine.platform')} value={metadata?.platform} />
            <Fact title={t('machine.architecture')} value={metadata?.arch} />
            <Fact title={t('machine.lastSeen')} value={formatDateTime(activeAt) || t('machine.never')} />
            <Fact title={t('machine.metadataVersion')} value={String(metadataVersion)} />
        </ItemGroup>
    );
}
