import { memo, useDeferredValue, useMemo } from 'react';
import { Text } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { type CodeKind, codePieces } from '@/diff/syntax/codePieces';
import { fenceLanguage } from '@/diff/syntax/fenceLanguage';
import { commandText } from '@/platform/screen/commandText';
import { drawTabs } from '@/platform/screen/drawnTabs';

/**
 * Languages whose code is a command. People approve commands by reading them, so these are always drawn from left to
 * right, whatever letter a line begins with.
 */
const COMMANDS = new Set<string | null>(['bash', 'powershell']);

/**
 * Code at its natural width in the colours of its language. It shows at once: the colours follow when there is time,
 * and while code is being written its newest part stays plain until then.
 */
export function SimpleSyntaxHighlighter(props: { code: string; language: string | null; selectable: boolean }) {
    const { selectable } = props;
    const language = fenceLanguage(props.language);
    const isCommand = COMMANDS.has(language);
    const code = useMemo(() => {
        const drawn = drawTabs(props.code);
        return isCommand ? commandText(drawn) : drawn;
    }, [props.code, isCommand]);
    const latest = useDeferredValue(code, '');
    const coloured = code.startsWith(latest) ? latest : '';
    return (
        <Text selectable={selectable} style={[styles.code, isCommand && styles.command]}>
            <Pieces code={coloured} language={language} />
            {code.slice(coloured.length)}
        </Text>
    );
}

function Pieces({ code, language }: { code: string; language: string | null }) {
    return codePieces(code, language).map(({ kind, text }, index) =>
        kind === 'plain' ? (
            text
        ) : (
            // biome-ignore lint/suspicious/noArrayIndexKey: pieces have no identity beside their place
            <Piece key={index} kind={kind} text={text} />
        ),
    );
}

/** While code grows, only the pieces at its end draw again. */
const Piece = memo(({ kind, text }: { kind: Exclude<CodeKind, 'plain'>; text: string }) => (
    <Text style={styles[kind]}>{text}</Text>
));

const styles = StyleSheet.create(({ colors: { diff } }) => ({
    code: { ...Typography.mono(), fontSize: 14, lineHeight: 20, flexShrink: 0, color: diff.syntax.plain },
    command: { writingDirection: 'ltr' },
    keyword: { color: diff.syntax.keyword },
    string: { color: diff.syntax.string },
    comment: { color: diff.syntax.comment },
    number: { color: diff.syntax.number },
    function: { color: diff.syntax.function },
    type: { color: diff.syntax.type },
    operator: { color: diff.syntax.operator },
    punctuation: { color: diff.syntax.punctuation },
    tag: { color: diff.syntax.tag },
    attr: { color: diff.syntax.attr },
    variable: { color: diff.syntax.variable },
    added: { color: diff.markerAdded },
    removed: { color: diff.markerRemoved },
}));
