import { createContext, type ReactNode, use } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { CodeView } from '@/components/diff/CodeView';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { isAwaitingPermission } from '../words/isAwaitingPermission';
import { readableJson } from '../words/readableJson';
import { toolOutputText } from '../words/toolResults';

export const CARD_INSET = 12;

/** How far the content stands from the edges that a section of full width reaches. */
export const SectionInset = createContext(CARD_INSET);

interface Props {
    title?: string;
    fullWidth?: boolean;
    children: ReactNode;
}

export function ToolSectionView({ title, fullWidth = false, children }: Props) {
    const inset = use(SectionInset);
    return (
        <View style={(!fullWidth || !!title) && styles.spaced}>
            {title ? <Text style={styles.title}>{title}</Text> : null}
            <View style={fullWidth && { marginHorizontal: -inset }}>{children}</View>
        </View>
    );
}

export function InputSection({ input }: { input: unknown }) {
    if (!input) return null;
    return (
        <ToolSectionView title={t('toolView.input')}>
            <CodeView code={readableJson(input)} />
        </ToolSectionView>
    );
}

/**
 * Shows the call's input while it waits for permission, and the children otherwise. For views that cannot show
 * everything that the input says: nobody should have to allow what they cannot read.
 */
export function InputWhileAsking({ tool, children }: { tool: ToolCall; children?: ReactNode }) {
    return isAwaitingPermission(tool) ? <InputSection input={tool.input} /> : children;
}

export function OutputSection({ tool, title = t('toolView.output') }: { tool: ToolCall; title?: string }) {
    return (
        <ToolSectionView title={title}>
            <CodeView code={toolOutputText(tool)} />
        </ToolSectionView>
    );
}

const styles = StyleSheet.create((theme) => ({
    spaced: { marginVertical: 10, gap: 6 },
    title: {
        ...Typography.default('semiBold'),
        fontSize: 12,
        textTransform: 'uppercase',
        color: theme.colors.textSecondary,
    },
}));
