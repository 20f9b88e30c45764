import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { MobileGlassSurface } from '@/components/kit/glass/MobileGlassSurface';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';

interface Props {
    name: string;
    command?: string;
}

/** A vendor's account can only be connected on the computer. This page says how. */
export function ConnectCommandInstructions({ name, command = `jorvi connect ${name.toLowerCase()}` }: Props) {
    return (
        <View style={styles.page}>
            <Text role="heading" style={styles.title}>{`Connect ${name}`}</Text>
            <Text style={styles.line}>Run the following command in your terminal:</Text>
            <MobileGlassSurface style={styles.panel}>
                {/* The prompt sign is a text of its own, so that it is not copied with the command. */}
                <Text style={[styles.mono, styles.prompt]}>{'$\u00a0'}</Text>
                <Text selectable style={[styles.mono, styles.command]}>
                    {command}
                </Text>
            </MobileGlassSurface>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    page: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
    title: { ...Typography.default('semiBold'), fontSize: 18, marginBottom: 12, color: theme.colors.text },
    line: { fontSize: 14, marginBottom: 24, textAlign: 'center', color: theme.colors.textSecondary },
    // Fixed colours, because a terminal looks the same in every theme.
    panel: {
        flexDirection: 'row',
        minWidth: 280,
        maxWidth: '100%',
        padding: 16,
        borderRadius: 18,
        borderWidth: StyleSheet.hairlineWidth,
        borderColor: '#3A3A3C',
        backgroundColor: '#1C1C1E',
    },
    mono: { ...Typography.mono(), fontSize: 14, lineHeight: 22 },
    prompt: { color: '#32D74B' },
    command: { flexShrink: 1, color: '#FFFFFF' },
}));
