import { useEffect, useState } from 'react';
import { ScrollView, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { useBriefly } from '@/hooks/useBriefly';
import { storage } from '@/sync/storage/storage';
import { InstallStep } from './InstallStep';
import { OfflineSteps } from './OfflineSteps';
import { ScanStep } from './ScanStep';
import { useScanActions } from './useScanActions';

/** How long to wait, after a pairing, for the computer to appear. */
const CONNECTED_MS = 10_000;

interface ChecklistProps {
    /** "offline" for an account whose computers are all offline. */
    variant: 'link' | 'offline';
    onShowArchived?: () => void;
    /** The height of what lies over the end of the page. */
    bottomInset?: number;
}

function isInstallTicked(): boolean {
    return storage.getState().localSettings.linkComputerChecklist.install ?? false;
}

/** Keeps the other ticks of the checklist. */
function tickInstall(): void {
    const { localSettings, applyLocalSettings } = storage.getState();
    applyLocalSettings({ linkComputerChecklist: { ...localSettings.linkComputerChecklist, install: true } });
}

/** Leads to a computer that answers: install its program and pair it, or wake it up. */
export function LinkComputerChecklist({ variant, onShowArchived, bottomInset = 0 }: ChecklistProps) {
    const [step, setStep] = useState(() => (isInstallTicked() ? 'scan' : 'install'));
    const [isConnected, tellConnected] = useBriefly(CONNECTED_MS);
    const computers = useMachineChoices();
    const { scan, pasteLink, isLoading } = useScanActions(tellConnected);
    const pairing = { isBusy: isLoading || isConnected, isConnected, scan };

    // Whoever has a computer has installed the program.
    if (step === 'install' && computers.length > 0) setStep('scan');
    useEffect(() => {
        if (step === 'scan' && !isInstallTicked()) tickInstall();
    }, [step]);

    return (
        // With a key, so that each step begins at its top.
        <ScrollView key={step} style={styles.page} contentContainerStyle={styles.content(bottomInset)}>
            <View style={styles.column}>
                {variant === 'offline' ? (
                    <OfflineSteps computers={computers} pairing={pairing} onShowArchived={onShowArchived} />
                ) : step === 'install' ? (
                    <InstallStep onContinue={() => setStep('scan')} />
                ) : (
                    <ScanStep pairing={pairing} pasteLink={pasteLink} onBack={() => setStep('install')} />
                )}
            </View>
        </ScrollView>
    );
}

const styles = StyleSheet.create((_, rt) => ({
    page: { flex: 1 },
    content: (bottomInset: number) => ({
        alignItems: 'center',
        paddingTop: 24,
        paddingHorizontal: 24,
        paddingBottom: rt.insets.bottom + 24 + bottomInset,
    }),
    column: { gap: 16, width: '100%', maxWidth: 520 },
}));
