/*
 * Draws a row that opens the file a call deals with, or nothing when the call names no file or the
 * session is unknown. The file as the call gives it goes into the route and the icon, while the
 * row and its label show the path resolved with the metadata.
 */
import { type Href, router } from 'expo-router';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { FileIcon } from '@/components/diff/FileIcon';
import { Icon } from '@/components/kit/Icon';
import { getFileRoute } from '@/sync/files/fileAddress';
import { spellWholePath } from '@/sync/files/sessionFileLinks';
import { CallLine } from '../card/CallLine';
import type { ToolFullViewProps } from '../card/toolViewProps';
import { oneLine } from '../words/oneLine';
import { baseName, resolvePath } from '../words/resolvePath';
import { getCallFile } from '../words/toolLabels';

/** Leads from a call's page on to the file that the call reads or edits. */
export function FileLink({ tool, metadata, sessionId }: ToolFullViewProps) {
    const file = getCallFile(tool);
    if (!file || !sessionId) return null;
    // For display alone: the route is built from `file`, so a change to how the path is shown does
    // not change where a press leads.
    const path = resolvePath(file, metadata);
    return (
        <Pressable
            role="link"
            aria-label={oneLine(path)}
            style={({ pressed }) => [styles.link, pressed && styles.pressed]}
            onPress={() => router.navigate(getFileRoute(sessionId, spellWholePath(file)) as Href)}
        >
            <FileIcon fileName={baseName(file)} size={18} />
            <View style={styles.path}>
                <CallLine text={path} tool={tool} style={styles.text} />
            </View>
            <Icon name="chevron-forward" size={16} style={styles.chevron} />
        </Pressable>
    );
}

/**
 * `minWidth: 0` lets the middle column become narrower than its text, so a long path gives way and
 * the chevron keeps its place in the row.
 */
const styles = StyleSheet.create((theme) => ({
    link: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: 8 },
    pressed: { opacity: 0.6 },
    path: { flex: 1, minWidth: 0 },
    text: { fontSize: 14, lineHeight: 20, color: theme.colors.text },
    chevron: { color: theme.colors.textSecondary },
}));
