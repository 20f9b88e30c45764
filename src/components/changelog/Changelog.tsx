/*
 * Shows the changelog entries as groups in the order in which they are given, or a notice if there
 * are none. Mounting the list also stores the latest title as the last one viewed. Each group has
 * a heading with an optional picture, and below it the summary and the Markdown text, where the
 * entry has them.
 */
import { useEffect } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { PageNotice } from '@/components/kit/PageNotice';
import { Text } from '@/components/kit/Text';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { Typography } from '@/constants/Typography';
import { type ChangelogEntry, getChangelogEntries, getLatestTitle, setLastViewedTitle } from '@/sync/changelog';
import { t } from '@/text/t';
import { ChangelogPicture } from './ChangelogPicture';
import { SummaryLine } from './SummaryLine';

/** What is new in the app, the latest first. Opening it counts as reading it. */
export function Changelog() {
    useEffect(() => {
        // Runs once after the first render. An empty title is not stored, so the mark set before
        // stays.
        if (getLatestTitle() !== '') setLastViewedTitle(getLatestTitle());
    }, []);
    // Each title serves as a React key and as the messageId of its Markdown, so no two entries may
    // share one.
    const entries = getChangelogEntries();
    if (entries.length === 0) return <PageNotice text={t('changelog.noEntriesAvailable')} />;
    return (
        <ItemList tabIndex={0}>
            {entries.map((entry) => (
                <Entry key={entry.title} {...entry} />
            ))}
        </ItemList>
    );
}

function Entry({ title, titleImage, summary, markdown }: ChangelogEntry) {
    const heading = (
        <View style={styles.heading}>
            <Text role="heading" style={styles.title}>
                {title}
            </Text>
            {titleImage ? <ChangelogPicture path={titleImage} size={28} /> : null}
        </View>
    );
    // An entry with neither summary nor Markdown keeps its heading, but its container is hidden,
    // because the padding of the body would otherwise leave an empty box.
    return (
        <ItemGroup title={heading} containerStyle={!summary && !markdown && styles.absent}>
            <View style={styles.body}>
                {summary ? <SummaryLine summary={summary} /> : null}
                {markdown ? <MarkdownView markdown={markdown} messageId={title} /> : null}
            </View>
        </ItemGroup>
    );
}

const styles = StyleSheet.create((theme) => ({
    heading: { flexDirection: 'row', alignItems: 'center', gap: 8 },
    title: { ...Typography.default('semiBold'), flexShrink: 1, fontSize: 20, lineHeight: 28, color: theme.colors.text },
    body: { gap: 8, padding: 16 },
    absent: { display: 'none' },
}));
