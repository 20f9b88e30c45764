import { StyleSheet } from 'react-native-unistyles';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { t } from '@/text/t';
import { formatDateTime } from '@/utils/formatDateTime';
import type { MachineMetadata } from '@/wire/metadata';
import { Fact } from './Fact';

const TOOLS = [
    ['claude', 'Claude'],
    ['codex', 'Codex'],
    ['gemini', 'Gemini'],
    ['openclaw', 'OpenClaw'],
    ['kez', 'Kez'],
] as const;

interface Props {
    availability: NonNullable<MachineMetadata['cliAvailability']>;
}

/** The agents that the computer can start from its command line. Agents that its daemon does not report have no row. */
export function AvailabilityGroup({ availability }: Props) {
    const known = TOOLS.filter(([key]) => availability[key] !== undefined);
    return (
        <ItemGroup title={t('machine.cliAvailability')}>
            {known.map(([key, name]) => (
                <Item
                    key={key}
                    title={name}
                    detail={t(availability[key] ? 'machine.cliInstalled' : 'machine.cliNotFound')}
                    detailStyle={availability[key] ? styles.installed : undefined}
                />
            ))}
            <Fact title={t('machine.lastDetected')} value={formatDateTime(availability.detectedAt)} />
        </ItemGroup>
    );
}

const styles = StyleSheet.create({ installed: { color: '#34C759' } });
