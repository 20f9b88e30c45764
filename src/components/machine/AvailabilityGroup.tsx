/*
 * Lists the agents that one computer's daemon has looked for, with the outcome for each. The rows
 * follow the order of HARNESSES, not that of the report, and a last row tells when the daemon
 * looked.
 */
import { StyleSheet } from 'react-native-unistyles';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { HARNESSES, SHORT_HARNESS_NAMES } from '@/constants/harnesses';
import { t } from '@/text/t';
import { formatDateTime } from '@/utils/formatDateTime';
import type { MachineMetadata } from '@/wire/metadata';
import { Fact } from './Fact';

interface Props {
    availability: NonNullable<MachineMetadata['cliAvailability']>;
}

/** The agents that the computer can start from its command line. Agents that its daemon does not report have no row. */
export function AvailabilityGroup({ availability }: Props) {
    // Compares with undefined and not for truth: an agent reported as false stays in the list and
    // reads as not found in the plain style, while one without an entry gets no row.
    const known = HARNESSES.filter((key) => availability[key] !== undefined);
    return (
        <ItemGroup title={t('machine.cliAvailability')}>
            {known.map((key) => (
                <Item
                    key={key}
                    title={SHORT_HARNESS_NAMES[key]}
                    detail={t(availability[key] ? 'machine.cliInstalled' : 'machine.cliNotFound')}
                    detailStyle={availability[key] ? styles.installed : undefined}
                />
            ))}
            <Fact title={t('machine.lastDetected')} value={formatDateTime(availability.detectedAt)} />
        </ItemGroup>
    );
}

const styles = StyleSheet.create({ installed: { color: '#34C759' } });
