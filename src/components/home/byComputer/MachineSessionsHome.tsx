/*
 * Turns the computers of the account and the sessions into one flat list of headings and session
 * rows. The data goes through two steps at each render: the sessions are grouped by computer, then
 * the groups become rows, without the sessions of closed sections. Headings act through the
 * context: `toggle` changes the kept set of closed keys, and `startVoice` begins a start whose
 * progress then appears in the list's header. Both changes come back down as new rows or a new
 * context value.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { LiveRegion } from '@/components/kit/LiveRegion';
import { Text } from '@/components/kit/Text';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useKept } from '@/hooks/useKept';
import type { SessionRowData } from '@/sync/storage/sessionList/sessionRowData';
import { t } from '@/text/t';
import { withId, withoutId } from '@/utils/values/idSets';
import { HomeList, type HomeListInsets } from '../HomeList';
import { MachineHeading } from './MachineHeading';
import { MachineSessionRow } from './MachineSessionRow';
import { MachineHomeContext } from './machineHomeContext';
import {
    buildMachineHomeRows,
    buildMachineSessionGroups,
    type MachineHomeRow,
    machineHomeRowKey,
} from './machineSessionGroups';
import { useVoiceStart } from './useVoiceStart';
import { VoiceStartProgressCard } from './VoiceStartProgressCard';

interface Props extends HomeListInsets {
    sessions: readonly SessionRowData[];
    footer?: ReactNode;
}

/**
 * A single shared set, so that the default is the same object at every render while nothing has
 * been folded.
 */
const NONE_CLOSED: ReadonlySet<string> = new Set();

/**
 * Lives outside the component, so its identity never changes between renders. It can, because
 * headings take their actions from the context and not from arguments.
 */
const renderRow = ({ item }: { item: MachineHomeRow }) =>
    item.type === 'machine' ? (
        <MachineHeading section={item} />
    ) : (
        <MachineSessionRow session={item.session} first={item.first} last={item.last} />
    );

/** The home by computer: who runs where, and a microphone to start something new there. */
export function MachineSessionsHome({ sessions, footer, ...insets }: Props) {
    const choices = useMachineChoices();
    // Kept outside this component, which is unmounted while a turned phone shows the sidebar.
    const [closedKeys = NONE_CLOSED, setClosedKeys] = useKept<ReadonlySet<string>>('folded computers');
    const voice = useVoiceStart();
    const groups = buildMachineSessionGroups(choices, sessions, t('home.myComputer'));
    // Works from the set that the setter passes in, not from the `closedKeys` of this render,
    // which may be older by the time of the press. The keys are those of the groups, such as a
    // computer's id.
    const toggle = (key: string) =>
        setClosedKeys((before = NONE_CLOSED) => (before.has(key) ? withoutId(before, key) : withId(before, key)));
    // The live region stays in the header while its card comes and goes, because screen readers
    // announce changes inside a region that is already there more reliably than a region that
    // arrives with its content.
    return (
        <MachineHomeContext value={{ toggle, startingId: voice.running?.choiceId ?? null, startVoice: voice.start }}>
            <HomeList
                {...insets}
                rows={buildMachineHomeRows(groups, closedKeys)}
                renderRow={renderRow}
                keyOf={machineHomeRowKey}
                typeOf={({ type }) => type}
                header={
                    <LiveRegion>
                        {voice.running ? (
                            <VoiceStartProgressCard start={voice.running} onCancel={voice.cancel} />
                        ) : null}
                    </LiveRegion>
                }
                footer={
                    <View>
                        {sessions.length === 0 ? <Text style={styles.hint}>{t('home.emptyVoiceHint')}</Text> : null}
                        {footer}
                    </View>
                }
            />
        </MachineHomeContext>
    );
}

const styles = StyleSheet.create((theme) => ({
    hint: {
        paddingHorizontal: 32,
        paddingVertical: 24,
        fontSize: 15,
        lineHeight: 22,
        textAlign: 'center',
        color: theme.colors.textSecondary,
    },
}));
