/*
 * Shows what to do when the linked computers are offline: a ticked row for the linking, an open
 * row with the command to run, and then the actions. The texts depend on how many computers there
 * are and whether a single one has a name. The pairing state comes from the parent and is shared
 * with the scan step, so linking another computer works the same way here.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { useOfflineMachineTroubleshooting } from '@/hooks/machine/useOfflineMachineTroubleshooting';
import type { MachineChoice } from '@/sync/machines/machineChoices';
import { t } from '@/text/t';
import { PageBody, PageTitle } from '../pageText';
import type { Pairing } from './ScanStep';
import { TerminalBlock } from './TerminalBlock';

interface OfflineStepsProps {
    computers: readonly MachineChoice[];
    pairing: Pairing;
    /**
     * Without it the button for archived sessions is left out.
     */
    onShowArchived?: () => void;
}

export function OfflineSteps({ computers, pairing, onShowArchived }: OfflineStepsProps) {
    const troubleshoot = useOfflineMachineTroubleshooting();
    const count = computers.length;
    // A name is used only for a single computer. One called "Studio" gives the title and the
    // linked step with that name; three computers give the plural title and a step with count 3. A
    // single computer with an empty name also falls back to the plural texts, with count 1.
    const name = count === 1 ? computers[0]?.name : undefined;
    // The button for linking another computer stays disabled for as long as isBusy holds, which
    // includes the wait after a successful pairing. This keeps a second scan from starting before
    // the new computer has had time to appear.
    return (
        <>
            <PageTitle>{name ? t('onboarding.offlineTitleOne', { name }) : t('onboarding.offlineTitleMany')}</PageTitle>
            <ChecklistRow
                isDone
                title={
                    name
                        ? t('onboarding.offlineLinkedStep', { name })
                        : t('onboarding.offlineLinkedStepMany', { count })
                }
            />
            <ChecklistRow title={t('onboarding.offlineOpenStep')}>
                <PageBody>{t('onboarding.offlineOpenBody')}</PageBody>
                <TerminalBlock lines={[{ kind: 'command', text: t('onboarding.terminalRun') }]} />
            </ChecklistRow>
            <View style={styles.actions}>
                <RoundButton title={t('onboarding.offlineTroubleshoot')} onPress={troubleshoot} />
                <RoundButton
                    display="inverted"
                    title={t(pairing.isBusy ? 'onboarding.connecting' : 'onboarding.linkAnother')}
                    disabled={pairing.isBusy}
                    onPress={pairing.scan}
                />
                {onShowArchived ? (
                    <RoundButton display="inverted" title={t('sidebar.showArchived')} onPress={onShowArchived} />
                ) : null}
            </View>
        </>
    );
}

/** A step that is done shows its title alone. */
function ChecklistRow({ title, isDone, children }: { title: string; isDone?: boolean; children?: ReactNode }) {
    // Children given to a done row are not rendered. Its title takes the secondary colour of the
    // "open" style, which is also the colour of the icon of an undone row, so a change to that
    // style affects both.
    return (
        <View style={styles.row}>
            <Icon
                name={isDone ? 'checkmark-circle' : 'ellipse-outline'}
                size={24}
                style={isDone ? styles.done : styles.open}
            />
            <View style={styles.rowText}>
                <Text style={[styles.rowTitle, isDone && styles.open]}>{title}</Text>
                {isDone ? null : children}
            </View>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    row: { flexDirection: 'row', gap: 12 },
    rowText: { flex: 1, gap: 8 },
    rowTitle: { fontSize: 16, lineHeight: 24, color: theme.colors.text },
    done: { color: theme.colors.success },
    open: { color: theme.colors.textSecondary },
    actions: { marginTop: 8 },
}));
