import { useEffect, useEffectEvent, useState } from 'react';
import { Modal, Pressable, StatusBar, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Spinner } from '@/components/kit/Spinner';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { appLifecycle } from '@/platform/app/appLifecycle';
import { QrCamera, useCameraPermission } from '@/platform/media/qrCamera';
import { openAppSettings } from '@/platform/system/systemSettings';
import { t } from '@/text/t';
import { cancelBarcodeScanner, handleBarcodeScan, setBarcodeScannerHandler } from '@/utils/input/barcodeScanner';

/** The app's one camera view. It stands beside the screens, covers them while a flow wants a code, and is gone otherwise. */
export function BarcodeScannerHost() {
    const [isVisible, setVisible] = useState(false);
    useEffect(() => {
        setBarcodeScannerHandler({
            show: () => setVisible(true),
            hide: () => {
                setVisible(false);
                cancelBarcodeScanner();
            },
        });
        return () => {
            cancelBarcodeScanner();
            setBarcodeScannerHandler(null);
        };
    }, []);
    return isVisible ? <Scanner /> : null;
}

function Scanner() {
    return (
        <Modal
            visible
            animationType="slide"
            statusBarTranslucent
            navigationBarTranslucent
            onRequestClose={cancelBarcodeScanner}
        >
            <StatusBar barStyle="light-content" animated />
            <View style={styles.window}>
                <Viewfinder />
                <View style={styles.bottom}>
                    <ScannerButton title={t('common.cancel')} onPress={cancelBarcodeScanner} />
                </View>
            </View>
        </Modal>
    );
}

/** Mounted anew whenever the scanner opens, so that it asks for the camera once each time. */
function Viewfinder() {
    const { permission, request, refresh } = useCameraPermission();
    const [wasAnswered, setAnswered] = useState(false);
    const mayAsk = permission !== null && !permission.granted && permission.canAskAgain && !wasAnswered;

    const ask = useEffectEvent(() => void request().finally(() => setAnswered(true)));
    useEffect(() => {
        if (mayAsk) ask();
    }, [mayAsk]);

    // When the user comes back from the system's settings, they may have allowed the camera there.
    const readAgain = useEffectEvent(() => void refresh());
    useEffect(() => appLifecycle.subscribe((state) => state === 'active' && readAgain()), []);

    if (permission?.granted) return <QrCamera style={StyleSheet.absoluteFill} onCode={handleBarcodeScan} />;
    if (!permission || mayAsk) return <Spinner />;
    return (
        <View style={styles.refused}>
            <Text style={styles.hint}>{t('modals.cameraPermissionsRequiredToScanQr')}</Text>
            <ScannerButton title={t('modals.openSettingsToEnableCamera')} onPress={openAppSettings} />
        </View>
    );
}

function ScannerButton({ title, onPress }: { title: string; onPress: () => void }) {
    return (
        <Pressable
            role="button"
            aria-label={title}
            style={({ pressed }) => [styles.button, pressed && styles.buttonPressed]}
            onPress={onPress}
        >
            <Text style={styles.buttonText}>{title}</Text>
        </Pressable>
    );
}

const styles = StyleSheet.create((_, rt) => ({
    window: { flex: 1, alignItems: 'center', justifyContent: 'center', backgroundColor: '#000000' },
    bottom: { position: 'absolute', left: 0, right: 0, bottom: rt.insets.bottom + 32, alignItems: 'center' },
    refused: { alignItems: 'center', gap: 20, maxWidth: 360, paddingHorizontal: 32 },
    hint: { fontSize: 16, lineHeight: 22, textAlign: 'center', color: '#FFFFFF' },
    button: {
        minHeight: 48,
        justifyContent: 'center',
        paddingHorizontal: 28,
        borderRadius: 24,
        backgroundColor: 'rgba(40, 40, 40, 0.72)',
    },
    buttonPressed: { backgroundColor: 'rgba(90, 90, 90, 0.72)' },
    buttonText: { ...Typography.default('semiBold'), fontSize: 16, color: '#FFFFFF' },
}));
