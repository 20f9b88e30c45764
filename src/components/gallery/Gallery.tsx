/*
 * Draws the registered sections in one scrolling page, each under its name as a heading. The list
 * comes from the sections module, whose order is the order on the page.
 */
import { ScrollView, Text, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { useSafeArea } from '@/platform/screen/safeArea';
import { sections } from './sections';

/** The parts of the kit in every state. `only` is the name of a section to show alone. */
export function Gallery({ only }: { only?: string }) {
    // Without a name, or with an empty one, all sections pass. The comparison is exact, so an
    // unknown name leaves an empty page.
    const shown = sections.filter(({ name }) => !only || name === only);
    // Takes the place of the general padding of 16 at the top: an inset of 47 gives 63. The bottom
    // inset is added in the stylesheet.
    const paddingTop = 16 + useSafeArea().top;
    return (
        <ScrollView tabIndex={0} style={styles.page} contentContainerStyle={[styles.content, { paddingTop }]}>
            {shown.map(({ name, Section }) => (
                <View key={name} style={styles.section}>
                    <Text role="heading" style={styles.title}>
                        {name}
                    </Text>
                    <Section />
                </View>
            ))}
        </ScrollView>
    );
}

const styles = StyleSheet.create((theme, rt) => ({
    page: { flex: 1, backgroundColor: theme.colors.groupped.background },
    content: { gap: 32, padding: 16, paddingBottom: 16 + rt.insets.bottom },
    section: { gap: 12 },
    title: { ...Typography.default('semiBold'), fontSize: 20, color: theme.colors.text },
}));
