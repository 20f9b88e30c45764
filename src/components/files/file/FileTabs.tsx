/*
 * Draws a row with one tab for each way to look at a file and marks the chosen one. It keeps no
 * state: the parent passes the chosen tab in, hears of a press through `onChoose`, and must render
 * again with the new tab for the mark to move.
 */
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';

/**
 * The order here is the order on the screen. Each entry also completes a text key, as 'diff' gives
 * `files.diff`, so a new tab needs a text.
 */
const TABS = ['diff', 'file'] as const;
export type FileTab = (typeof TABS)[number];

export function FileTabs({ chosen, onChoose }: { chosen: FileTab; onChoose: (tab: FileTab) => void }) {
    return (
        <View role="tablist" style={styles.bar}>
            {TABS.map((tab) => (
                <Pressable
                    key={tab}
                    role="tab"
                    aria-selected={tab === chosen}
                    style={[styles.tab, tab === chosen && styles.chosen]}
                    onPress={() => onChoose(tab)}
                >
                    <Text style={[styles.label, tab === chosen && styles.chosenLabel]}>{t(`files.${tab}`)}</Text>
                </Pressable>
            ))}
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    bar: { flexDirection: 'row', gap: 8, paddingHorizontal: 16, paddingBottom: 8 },
    tab: {
        minHeight: 44,
        justifyContent: 'center',
        paddingHorizontal: 20,
        borderRadius: 12,
        backgroundColor: theme.colors.glass.backgroundSubtle,
    },
    chosen: { backgroundColor: `${theme.colors.textLink}66` },
    label: { ...Typography.default('semiBold'), fontSize: 14, color: theme.colors.textSecondary },
    // White in the dark theme. On a light page the tint behind the label is too pale for white letters.
    chosenLabel: { color: theme.colors.text },
}));
