/*
 * Offers a button for each kind of dialog and prints what came back from it. A press looks up a
 * function in a table and calls it; confirmations and prompts pass their result to tell through a
 * promise, while the action menu calls tell from the chosen entry. The plain alert and the dialogs
 * with a component of their own leave the printed answer as it was. Two further buttons run
 * actions that fail, one with a JorviError and one with an ordinary Error, so that their reports
 * can be compared.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Text } from '@/components/kit/Text';
import { useJorviAction } from '@/hooks/useJorviAction';
import { DIALOG_TITLE_ID } from '@/modal/dialogTitle';
import { Modal } from '@/modal/Modal';
import { delay } from '@/utils/async/time';
import { JorviError } from '@/utils/errors/jorviError';

/**
 * The order here is the order of the buttons. The menu picks the style by comparing the text, so
 * renaming 'Cancel' or 'Delete' here alone would turn that entry into a default one.
 */
const actions = ['Rename', 'Copy id', 'Change picture', 'View info', 'Archive', 'Delete', 'Cancel'];
/**
 * The file name is one long word joined by underscores, which tests how a message wraps when it
 * has no blank to break at.
 */
const REASON = 'No such file: a_name_that_has_no_blank_at_which_its_line_could_break.txt';

/** Each button opens a dialog; the line below tells how the last one was answered. */
export function DialogsSection() {
    const [answer, setAnswer] = useState('none yet');
    // JSON keeps similar answers apart: an empty string shows as "" in quotes, null as null and
    // false as false. JSON.stringify gives undefined for undefined, and that becomes 'nothing'.
    const tell = (value: unknown) => setAnswer(JSON.stringify(value) ?? 'nothing');
    const menu = () =>
        Modal.alert(
            'Session',
            undefined,
            actions.map((text) => ({
                text,
                style: text === 'Cancel' ? 'cancel' : text === 'Delete' ? 'destructive' : 'default',
                // Each entry reports its own text, so 'Copy id' shows as "Copy id" with the
                // quotes.
                onPress: () => tell(text),
            })),
        );
    // The key is both the title of the button and its React key. The functions may return
    // anything, because the press handler discards the result with void. 'Broken component' passes
    // an object as text, which React refuses to draw as a child, so that dialog throws while it is
    // drawn.
    const dialogs: Record<string, () => unknown> = {
        Alert: () => Modal.alert('Saved', 'The changes are on your computer.'),
        'Action menu': menu,
        Confirm: () => Modal.confirm('Resume session?', 'The agent goes on where it stopped.').then(tell),
        Delete: () =>
            Modal.confirm('Delete session?', 'It cannot be brought back.', {
                confirmText: 'Delete',
                destructive: true,
            }).then(tell),
        Prompt: () => Modal.prompt('Rename session', 'Choose a new name.', { placeholder: 'Session name' }).then(tell),
        'Two prompts': () => {
            // Neither prompt waits for the other, so both are requested in the same press. Each
            // reports by itself, and the line keeps whichever answer came last.
            void Modal.prompt('First', undefined, { defaultValue: 'first' }).then(tell);
            void Modal.prompt('Second', undefined, { defaultValue: 'second' }).then(tell);
        },
        'Own component': () => Modal.show({ component: OwnDialog, props: { text: 'A component of the caller' } }),
        'Broken component': () => Modal.show({ component: OwnDialog, props: { text: {} } }),
    };
    return (
        <View style={styles.list}>
            {Object.entries(dialogs).map(([name, open]) => (
                <RoundButton key={name} title={name} size="small" onPress={() => void open()} />
            ))}
            <FailingAction title="Refused" error={new JorviError(REASON, true)} />
            <FailingAction title="Broken" error={new Error('socket 7 hung up')} />
            <Text style={styles.text}>Answer: {answer}</Text>
        </View>
    );
}

/**
 * The error comes from outside, so the same button serves both kinds of failure.
 */
function FailingAction({ title, error }: { title: string; error: Error }) {
    // The action waits 300 ms before it throws, so that the busy state, which feeds the loading
    // prop, can be seen first.
    const [isBusy, run] = useJorviAction(async () => {
        await delay(300);
        throw error;
    });
    return <RoundButton title={title} size="small" loading={isBusy} onPress={run} />;
}

/**
 * The call to Modal.show passes only text, so onClose has to be supplied by the modal layer. The
 * text carries DIALOG_TITLE_ID; keep that id on whichever element names the dialog.
 */
function OwnDialog({ text, onClose }: { text: string; onClose: () => void }) {
    return (
        <View style={styles.own}>
            <Text id={DIALOG_TITLE_ID} style={styles.text}>
                {text}
            </Text>
            <RoundButton title="Close" size="normal" onPress={onClose} />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    list: { flexDirection: 'row', flexWrap: 'wrap', gap: 16 },
    text: { width: '100%', fontSize: 16, color: theme.colors.text },
    own: { width: 280, gap: 16, padding: 20, borderRadius: 20, backgroundColor: theme.colors.surface },
}));
