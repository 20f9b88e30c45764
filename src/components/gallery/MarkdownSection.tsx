/*
 * Renders fixed Markdown samples and a live preview of typed text through the same view. The first
 * sample is a full answer whose options can be pressed, and the title of the pressed option is
 * stored and printed below it. The second stops in the middle of its text, and the third has
 * options without a handler. What is typed into the field goes into state on each change and is
 * drawn again underneath.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Text } from '@/components/kit/Text';
import { MultiTextInput } from '@/components/kit/textField/MultiTextInput';
import { MarkdownView } from '@/components/markdown/MarkdownView';

/**
 * Covers many kinds of block in one text, with awkward cases among them: a list four levels deep,
 * two items both numbered 3, a code line longer than a narrow window, and a table row with two
 * cells under three columns. The backticks are escaped because a bare one would end the template
 * literal.
 */
const ANSWER = `# Fixing the login race
The cause: \`refreshToken\` ran **twice** when the app came to the front, and the *second* answer won. See https://example.com/notes. The change is in [src/session.ts](src/session.ts), explained in [the guide](https://example.com/guide).

## What changed
- Refreshes go through one queue
  - waiting callers share its answer
    - also in the background
      - and at the first start
- An error keeps the old token, so that nobody is signed out by a bad connection

3. Numbers stand
3. as they are written

### Level three
#### Level four
##### Level five
###### Level six
\`\`\`ts
// One refresh at a time: the others wait for its answer, however long the line.
export async function refresh(session: Session): Promise<Token> {
    pending ??= requestToken({ id: session.id, tries: 3 });
    return (await pending) ?? session.token;
}
\`\`\`
\`\`\`diff
@@ -1,2 +1,2 @@
-const tries = 1;
+const tries = 3;
\`\`\`
| File | Lines | What it does |
|---|---|---|
| \`session.ts\` | 42 | Holds the **queue** for everybody who waits for a token |
| [guide](https://example.com) | 7 |
---
![Evening over the test bench](data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAwAAAAICAIAAABChommAAAA2klEQVR42g3KoQ0EIAwAwB/sJ2ACJmACBLriVQVBEFSDQDUIBEEQgkB1AuZ5Tt/n60S5o90ybljXwLF3hRxVl6YL4vC63+cLouBoWAaGhQbAHgoBVUgTggBeeAlF4dG4DA6LDZA9FkKqmCYGQbz4UhQVj47LxGFjg8g+FopUY5oxSMQbX8qi8tF5mTxsbpDZ50KZak4zB8l480ssio/mZXhYbsDsuRBT5TQ5COPll7qofnRfpg/bG3T2vVCn2tPsQTre/tIWtY/ey+xhd4PNfhfaVHeaO8jGu39/OlisIaDKZfAAAAAASUVORK5CYII=)
![The failing build](https://pictures.example/build.png)
Shall I run the tests?
<options>
<option>Yes, all of them</option>
<option>Only the **new** ones</option>
</options>`;

/**
 * Ends while things are still open: the bold text has no closing asterisks and the code fence is
 * never closed. The view has to draw such a text at each step while an answer arrives.
 */
const BEING_WRITTEN = `The fix is **nearly read
\`\`\`py
def refresh(session):
    return`;

/**
 * A whole answer, an answer that is still being written, options that can no longer be chosen, and whatever is typed.
 */
export function MarkdownSection() {
    // Only the first view gets onOptionPress, so only its options can change this.
    const [chosen, setChosen] = useState('nothing yet');
    // The field is given no value, so it keeps its own text and this state merely mirrors it for
    // the preview, which starts empty.
    const [typed, setTyped] = useState('');
    // The short options sample stands in braces because \n is a line break in a JavaScript string,
    // but would stay a backslash and an n in a plain JSX attribute.
    return (
        <View style={styles.page}>
            <MarkdownView markdown={ANSWER} onOptionPress={({ title }) => setChosen(title)} />
            <Text style={styles.note}>Chosen: {chosen}</Text>
            <MarkdownView markdown={BEING_WRITTEN} />
            <MarkdownView markdown={'<options>\n<option>Too late to choose</option>\n</options>'} />
            <MultiTextInput
                placeholder="Try some Markdown"
                paddingTop={12}
                paddingBottom={12}
                onChangeText={setTyped}
            />
            <View testID="typed">
                <MarkdownView markdown={typed} />
            </View>
        </View>
    );
}

/**
 * The page brings its own surface colour and side padding, so the text is seen as on a card and
 * not on the grouped background.
 */
const styles = StyleSheet.create((theme) => ({
    page: { maxWidth: 800, paddingHorizontal: 16, borderRadius: 14, backgroundColor: theme.colors.surface },
    note: { color: theme.colors.textSecondary },
}));
