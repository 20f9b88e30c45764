/*
 * Tells how to get a computer running again, then lists the known computers and offers a prompt to
 * copy for an AI agent. The steps are translated text without state. The list follows the store
 * through a hook, while the prompt is built from the store at the moment of the press, so the two
 * may rest on different states.
 */
import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { layout } from '@/components/kit/dimensions/layout';
import { Icon, type IconName } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { Text } from '@/components/kit/Text';
import { TerminalBlock } from '@/components/onboarding/linkComputer/TerminalBlock';
import { PageBody, PageTitle } from '@/components/onboarding/pageText';
import { Typography } from '@/constants/Typography';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { COPIED_MS, useBriefly } from '@/hooks/useBriefly';
import { tellFailure } from '@/modal/tellFailure';
import { clipboard } from '@/platform/input/clipboard';
import { collectMachineChoices } from '@/sync/machines/machineChoices';
import { buildOfflineMachineTroubleshooting } from '@/sync/machines/offlineMachineTroubleshooting';
import { listMachines } from '@/sync/storage/slices/machinesSlice';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';

/** How to bring a computer back, which can only be done there. */
export function Troubleshoot() {
    // The sentence about the desktop is translated in three parts so that its middle can have a
    // style of its own; that part is emphasised text without a press handler. The terminal block
    // stands beside its Step and not inside it, so it takes the whole width of the column instead
    // of starting after the icon. The wrapper keeps the two closer together, 12 apart, than the 24
    // between steps.
    return (
        <ItemList>
            <View style={styles.column}>
                <View style={styles.heading}>
                    <PageTitle>{t('troubleshoot.heading')}</PageTitle>
                    <PageBody>{t('troubleshoot.intro')}</PageBody>
                </View>
                <Step icon="moon-outline" title={t('troubleshoot.awakeStep')}>
                    <PageBody>{t('troubleshoot.awakeBody')}</PageBody>
                </Step>
                <Step icon="desktop-outline" title={t('troubleshoot.desktopStep')}>
                    <PageBody>
                        {t('troubleshoot.desktopBodyPrefix')}
                        <Text style={styles.address}>{t('troubleshoot.desktopBodyLink')}</Text>
                        {t('troubleshoot.desktopBodySuffix')}
                    </PageBody>
                </Step>
                <View style={styles.withTerminal}>
                    <Step icon="terminal-outline" title={t('troubleshoot.terminalStep')}>
                        <PageBody>{t('troubleshoot.terminalBody')}</PageBody>
                    </Step>
                    <TerminalBlock
                        lines={[
                            { kind: 'comment', text: t('onboarding.terminalComment') },
                            { kind: 'command', text: t('onboarding.terminalInstall') },
                            { kind: 'command', text: t('onboarding.terminalRun') },
                        ]}
                    />
                </View>
            </View>
            <Machines />
            <PromptForAgent />
        </ItemList>
    );
}

/**
 * Sets an icon beside a heading and its body. The text column has flex 1, so long text wraps in
 * the width that the icon leaves.
 */
function Step({ icon, title, children }: { icon: IconName; title: string; children: ReactNode }) {
    return (
        <View style={styles.step}>
            <Icon name={icon} size={24} style={styles.icon} />
            <View style={styles.stepText}>
                <Text role="heading" style={styles.stepTitle}>
                    {title}
                </Text>
                {children}
            </View>
        </View>
    );
}

/**
 * Online computers are listed as well, so that their pages can be opened from here too; only those
 * that are offline get a subtitle.
 */
function Machines() {
    const router = useRouter();
    const choices = useMachineChoices();
    // Without this an account that has no computers would see a title with no rows.
    if (choices.length === 0) return null;
    return (
        <ItemGroup title={t('troubleshoot.machines')}>
            {choices.map(({ id, name, online }) => (
                <Item
                    key={id}
                    title={name}
                    subtitle={online ? undefined : t('troubleshoot.machineOffline')}
                    icon={<Icon name="desktop-outline" size={24} style={styles.icon} />}
                    onPress={() => router.navigate({ pathname: '/machine/[id]', params: { id } })}
                />
            ))}
        </ItemGroup>
    );
}

function PromptForAgent() {
    const [isCopied, tellCopied] = useBriefly(COPIED_MS);
    const copy = async () => {
        // Machines and sessions are taken from a single state, so the prompt cannot mix an older
        // list with newer sessions.
        const { machines, sessionsData } = storage.getState();
        // Reads the store again: the list above may show old times, and the prompt depends on the latest ones.
        const choices = collectMachineChoices(listMachines(machines));
        // The prompt is also built inside the try, so an error in building it is told as a failed
        // copy.
        try {
            await clipboard.writeText(buildOfflineMachineTroubleshooting(choices, sessionsData).aiPrompt);
        } catch {
            // Leaves before tellCopied, or the button would claim a copy that did not happen.
            tellFailure(t('troubleshoot.copyFailed'));
            return;
        }
        // A press while the button still reads as copied writes to the clipboard again, but does
        // not start the notice anew.
        if (!isCopied) tellCopied();
    };
    // The title depends on isCopied alone, so the button stays usable while it tells of the last
    // copy.
    return (
        <View style={styles.prompt}>
            <RoundButton
                title={t(isCopied ? 'troubleshoot.copied' : 'troubleshoot.copyAiPrompt')}
                size="normal"
                display="inverted"
                style={styles.copy}
                onPress={copy}
            />
            <Text style={styles.hint}>{t('troubleshoot.copyAiPromptHint')}</Text>
        </View>
    );
}

/**
 * Full width with a maximum lets a block shrink on narrow screens and stay centred on wide ones.
 * For the copy button, a screen 320 wide leaves 272 between the paddings of 24, so it is 260 wide;
 * a screen of 300 leaves 252, which it fills.
 */
const styles = StyleSheet.create((theme) => ({
    column: {
        alignSelf: 'center',
        gap: 24,
        width: '100%',
        maxWidth: layout.maxWidth,
        paddingTop: 16,
        // In line with the titles of groups.
        paddingHorizontal: 28,
    },
    heading: { gap: 8 },
    withTerminal: { gap: 12 },
    step: { flexDirection: 'row', gap: 16 },
    stepText: { flex: 1, gap: 4 },
    stepTitle: { ...Typography.default('semiBold'), fontSize: 16, lineHeight: 24, color: theme.colors.text },
    icon: { color: theme.colors.textSecondary },
    address: { ...Typography.default('semiBold'), color: theme.colors.text },
    prompt: { alignItems: 'center', gap: 8, paddingTop: 24, paddingHorizontal: 24 },
    copy: {
        alignSelf: 'center',
        width: '100%',
        maxWidth: 260,
        borderWidth: 1,
        borderColor: theme.colors.radio.inactive,
    },
    hint: { maxWidth: 320, fontSize: 13, lineHeight: 18, textAlign: 'center', color: theme.colors.textSecondary },
}));
