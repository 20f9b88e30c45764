/*
 * Lays out a call's page in titled sections: description, input and outcome, in that order. A part
 * with nothing to show is left out together with its heading. Outcome goes by the state first and
 * by the result second, and ends in NoOutput when a finished call has nothing to print.
 * PageSection is the frame they share, and ToolFullView borrows it for the raw JSON.
 */
import type { ReactNode } from 'react';
import { type StyleProp, type TextStyle, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { CodeView } from '@/components/diff/CodeView';
import { Icon, type IconName } from '@/components/kit/Icon';
import { PiecewiseText } from '@/components/kit/PiecewiseText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { WholeToolError } from '../card/ToolError';
import { nonEmptyText } from '../words/inputValues';
import { getToolDisplayTitle } from '../words/toolLabels';
import { toolErrorText, toolOutputText, toolResultText } from '../words/toolResults';

interface SectionProps {
    icon: IconName;
    /**
     * Without it the icon takes the accent colour; the outcome sections pass the colour of success
     * or failure.
     */
    iconStyle?: StyleProp<TextStyle>;
    title: string;
    children: ReactNode;
}

export function PageSection({ icon, iconStyle, title, children }: SectionProps) {
    return (
        <View style={styles.section}>
            <View style={styles.heading}>
                <Icon name={icon} size={20} style={iconStyle ?? styles.accent} />
                <Text role="heading" style={styles.title}>
                    {title}
                </Text>
            </View>
            {children}
        </View>
    );
}

/** The page of a tool that has no view of its own. */
export function GenericSections({ tool }: { tool: ToolCall }) {
    // The display title steps in only where the call has a title, so a call with neither a
    // description nor a title gets no such section.
    const description = nonEmptyText(tool.description) ?? (nonEmptyText(tool.title) && getToolDisplayTitle(tool));
    return (
        <>
            {description ? (
                <PageSection icon="information-circle" title={t('tools.fullView.description')}>
                    <PiecewiseText text={markTurningSigns(description)} selectable style={styles.description} />
                </PageSection>
            ) : null}
            {tool.input ? (
                <PageSection icon="log-in" title={t('tools.fullView.inputParams')}>
                    <CodeView code={toolResultText(tool.input) ?? ''} />
                </PageSection>
            ) : null}
            <Outcome tool={tool} />
        </>
    );
}

function Outcome({ tool }: { tool: ToolCall }) {
    const { state, result } = tool;
    // This has to come first: a running call without a result would otherwise fall through to
    // NoOutput and be announced as completed.
    if (state === 'running') return null;
    if (state === 'error') {
        // A failure without a result draws nothing. It must not reach NoOutput, whose check mark
        // stands for success.
        return result ? (
            <PageSection icon="close-circle" iconStyle={styles.failure} title={t('tools.fullView.error')}>
                <WholeToolError message={toolErrorText(result) ?? ''} />
            </PageSection>
        ) : null;
    }
    // The test is for undefined and null, not for any falsy value, so a result of 0 or `false`
    // still goes to toolOutputText.
    const text = result === undefined || result === null ? '' : toolOutputText(tool);
    // Text made of spaces and line breaks alone counts as no output. Trimming serves this test
    // only, so shown output keeps its indentation and its blank lines.
    return text.trim() ? (
        <PageSection icon="log-out" iconStyle={styles.success} title={t('tools.fullView.output')}>
            <CodeView code={text} />
        </PageSection>
    ) : (
        <NoOutput />
    );
}

function NoOutput() {
    return (
        <View style={styles.noOutput}>
            <Icon name="checkmark-circle-outline" size={48} style={styles.success} />
            <Text style={styles.title}>{t('tools.fullView.completed')}</Text>
            <Text style={styles.description}>{t('tools.fullView.noOutput')}</Text>
        </View>
    );
}

/**
 * `flexShrink` on the title lets a long one wrap beside its icon instead of running out of the
 * row.
 */
const styles = StyleSheet.create((theme) => ({
    section: { marginVertical: 12 },
    heading: { flexDirection: 'row', alignItems: 'center', gap: 8, marginBottom: 10 },
    title: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 16, color: theme.colors.text },
    description: { ...Typography.default(), fontSize: 14, lineHeight: 20, color: theme.colors.textSecondary },
    accent: { color: theme.colors.accent },
    success: { color: theme.colors.success },
    failure: { color: theme.colors.box.error.text },
    noOutput: { alignItems: 'center', gap: 8, paddingVertical: 32 },
}));
