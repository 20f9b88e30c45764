/*
 * Shows four composers, each fixed in a different state by its props, above a log of the callbacks
 * that they fire. Handlers made by tell and record append a word to the events, which are drawn in
 * the log at the top. The microphone callbacks also switch the recording flag, which goes back
 * into the first composer, so a hold and release can be played through without a session.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { AgentInput } from '@/components/composer/AgentInput';
import { Text } from '@/components/kit/Text';
import { delay } from '@/utils/async/time';

/**
 * Spread first into each composer, so that props written after it win: the blocked one replaces
 * both initialValue and onSend.
 */
const plain = { initialValue: '', onSend: () => {}, autocompleteSuggestions: async () => [] };
/**
 * The size and the dimensions are literals and are not read from the uri, so another picture needs
 * them changed too.
 */
const picture = {
    id: 'blue',
    uri: 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGNQTL4GAAIDAVtmuUM+AAAAAElFTkSuQmCC',
    name: 'blue.png',
    mimeType: 'image/png',
    size: 69,
    width: 1,
    height: 1,
};

/** The states of the composer that are hard to come by in a session. */
export function ComposerSection() {
    const { colors } = useUnistyles().theme;
    const [events, setEvents] = useState<string[]>([]);
    const [isRecording, setRecording] = useState(false);
    // Builds a handler and logs nothing until that handler is called. It keeps the last five
    // events and adds the new one, so at most six stay: after a to f, a g leaves b to g. The
    // updater form lets two events in one batch both arrive.
    const tell = (event: string) => () => setEvents((earlier) => [...earlier.slice(-5), event]);
    // The second pair of brackets after tell(event) is needed, because tell only returns a
    // handler. Release and cancel both end the recording and differ just in the word they log.
    const record = (event: string, records: boolean) => () => {
        tell(event)();
        setRecording(records);
    };
    // Being async, it reports the error as a rejected promise and not as a throw into the press
    // handler. The 50 ms let the composer show that it is stopping before the failure comes.
    const failToStop = async () => {
        await delay(50);
        throw new Error('The computer did not respond');
    };
    // An empty join gives '', which is falsy, so the log shows an ellipsis until the first event
    // and keeps its line.
    return (
        <View>
            <Text role="log" style={styles.events}>
                {events.join(' ') || '…'}
            </Text>
            <AgentInput
                {...plain}
                placeholder="Talk"
                connectionStatus={{
                    text: 'online',
                    color: colors.textSecondary,
                    dotColor: colors.status.connected,
                    cliStatus: { claude: true, codex: true, gemini: false },
                }}
                machineName={null}
                onMachineClick={tell('computer')}
                currentPath="~/app"
                onPathClick={tell('folder')}
                agentType="codex"
                onAgentClick={tell('agent')}
                isVoiceCommandRecording={isRecording}
                onMicPress={tell('hint')}
                onMicLongPress={record('record', true)}
                onMicRelease={record('release', false)}
                onMicCancel={record('cancel', false)}
            />
            <AgentInput
                {...plain}
                initialValue="Not now"
                placeholder="Blocked"
                selectedImages={[picture]}
                preparingImages={1}
                onPickImages={tell('pick')}
                blockSend
                onSend={tell('sent')}
            />
            <AgentInput {...plain} placeholder="Cannot be stopped" showAbortButton onAbort={failToStop} />
            <AgentInput {...plain} initialValue="Read-only, in zen mode" editable={false} isSendDisabled zenMode />
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({ events: { color: theme.colors.textSecondary } }));
