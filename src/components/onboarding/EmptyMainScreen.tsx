/*
 * Fills an empty home with the next useful step: starting a session if a computer is known, or
 * connecting one if not. The list of machine choices alone decides between the two, so the screen
 * changes over by itself when the first computer appears. Connecting goes through one hook, either
 * by camera or by a pasted link, and its loading flag drives the camera button. The install steps
 * are static text that unfolds on request.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { TextButton } from '@/components/kit/buttons/TextButton';
import { Icon } from '@/components/kit/Icon';
import { Text } from '@/components/kit/Text';
import { build } from '@/constants/build';
import { Typography } from '@/constants/Typography';
import { useConnectTerminal } from '@/hooks/account/useConnectTerminal';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { askForLink } from '@/modal/askForLink';
import { t } from '@/text/t';
import { PageBody, PageTitle } from './pageText';

interface EmptyMainScreenProps {
    /**
     * The button for archived sessions needs both this flag and the callback; with only one of
     * them nothing is drawn.
     */
    hasArchivedSessions?: boolean;
    onShowArchived?: () => void;
}

/** What the home shows when it has no session to list. */
export function EmptyMainScreen({ hasArchivedSessions = false, onShowArchived }: EmptyMainScreenProps) {
    // Offline computers count too as long as the hook lists them, because only the length is
    // looked at.
    const hasComputer = useMachineChoices().length > 0;
    return (
        <ScrollView style={styles.page} contentContainerStyle={styles.content}>
            <View style={styles.column}>
                {hasComputer ? <StartSession /> : <ConnectComputer />}
                {hasArchivedSessions && onShowArchived ? (
                    <TextButton title={t('sidebar.showArchived')} onPress={onShowArchived} />
                ) : null}
            </View>
        </ScrollView>
    );
}

/**
 * This branch appears only when at least one computer is listed, so the new-session screen has
 * something to offer.
 */
function StartSession() {
    const router = useRouter();
    return (
        <>
            <Icon name="terminal-outline" size={56} style={styles.icon} />
            <PageTitle isCentered>{t('components.emptyMainScreen.noSessionsYet')}</PageTitle>
            <PageBody isCentered>{t('components.emptyMainScreen.noSessionsHint')}</PageBody>
            <RoundButton
                title={t('components.emptyMainScreen.startNewSession')}
                style={styles.start}
                onPress={() => router.navigate('/new')}
            />
        </>
    );
}

function ConnectComputer() {
    const { connectTerminal, connectWithUrl, isLoading } = useConnectTerminal();
    // The state lives in this branch, so it is lost when a computer turns up and the other branch
    // takes its place.
    const [isExpanded, setExpanded] = useState(false);
    // Both texts go into one body, with a blank line between them as the paragraph break.
    const instructions = [
        t('components.emptyMainScreen.desktopSetupInstructions'),
        t('components.emptyMainScreen.harnessDescription'),
    ].join('\n\n');
    // Serves two places: the text button below, and the alternative handed to `connectTerminal`,
    // so that typing a link takes the same path from either.
    const enterUrl = async () => {
        const link = await askForLink(
            t('modals.authenticateTerminal'),
            t('modals.pasteUrlFromTerminal'),
            t('common.authenticate'),
        );
        // Without a link, nothing is connected and the screen stays as it was.
        if (link) await connectWithUrl(link);
    };
    return (
        <>
            <PageTitle isCentered>{t('components.emptyMainScreen.connectComputer')}</PageTitle>
            <PageBody isCentered>{instructions}</PageBody>
            <View style={styles.actions}>
                <RoundButton
                    display="inverted"
                    title={t('components.emptyMainScreen.getDesktop')}
                    onPress={() => setExpanded(true)}
                />
                <TextButton
                    title={t('components.emptyMainScreen.terminalAlternative')}
                    isExpanded={isExpanded}
                    onPress={() => setExpanded(!isExpanded)}
                />
            </View>
            {isExpanded ? <InstallSteps /> : null}
            <View style={styles.actions}>
                <RoundButton
                    title={t(isLoading ? 'onboarding.connecting' : 'components.emptyMainScreen.openCamera')}
                    disabled={isLoading}
                    onPress={() => connectTerminal({ text: t('connect.enterUrlManually'), onPress: enterUrl })}
                />
                <TextButton title={t('connect.enterUrlManually')} icon="link-outline" onPress={enterUrl} />
            </View>
        </>
    );
}

/** The same in every language. */
const SHELL_LINES = [build.windowsInstallCommand, build.unixInstallCommand, 'ombrix'];

/**
 * The shell lines and the step texts double as React keys, so within each list no two may be the
 * same. The numbers come from the position: index 0 is drawn as "1.", and inserting a step
 * renumbers those after it.
 */
function InstallSteps() {
    const steps = [
        t('components.emptyMainScreen.installCli'),
        t('components.emptyMainScreen.runIt'),
        t('components.emptyMainScreen.scanQrCode'),
    ];
    return (
        <View style={styles.steps}>
            <View style={styles.shell}>
                {SHELL_LINES.map((line) => (
                    <Text key={line} selectable style={styles.shellLine}>
                        $ {line}
                    </Text>
                ))}
            </View>
            {steps.map((step, index) => (
                <View key={step} style={styles.step}>
                    <Text style={styles.stepNumber}>{index + 1}.</Text>
                    <Text style={styles.stepText}>{step}</Text>
                </View>
            ))}
        </View>
    );
}

/**
 * `flexGrow` with centring keeps short content in the middle and still lets taller content scroll,
 * as when the steps are unfolded. The bottom inset is added to the padding, so an inset of 34
 * gives 58. `alignSelf: 'stretch'` on the actions, steps and the like overrides the centring of
 * the column, which would otherwise shrink them to their content.
 */
const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1 },
    content: {
        flexGrow: 1,
        alignItems: 'center',
        justifyContent: 'center',
        paddingTop: 24,
        paddingHorizontal: 24,
        paddingBottom: rt.insets.bottom + 24,
    },
    column: { alignItems: 'center', gap: 12, width: '100%', maxWidth: 420 },
    icon: { marginBottom: 4, color: theme.colors.textSecondary },
    start: { marginTop: 12 },
    actions: { alignSelf: 'stretch', marginTop: 8 },
    steps: { alignSelf: 'stretch', gap: 8 },
    shell: {
        gap: 6,
        marginBottom: 8,
        padding: 16,
        borderRadius: 14,
        backgroundColor: theme.colors.terminal.background,
    },
    shellLine: { ...Typography.mono(), fontSize: 13, lineHeight: 20, color: theme.colors.status.connected },
    step: { flexDirection: 'row', gap: 8 },
    stepNumber: { ...Typography.default('semiBold'), fontSize: 15, lineHeight: 22, color: theme.colors.textSecondary },
    stepText: { flex: 1, fontSize: 15, lineHeight: 22, color: theme.colors.text },
}));
