/*
 * Shows the sample tool calls as cards, compact cards or pages, with buttons that choose the form
 * and the state. The choice lives in the component, and callsOf builds the calls from it on each
 * render: callOf lays the chosen state over a sample, and with a seed spoil then damages the input
 * and the result. Each finished call goes to ToolCard, or to ToolHeader and ToolFullView for a
 * page.
 */
import { useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Text } from '@/components/kit/Text';
import { ToolCard } from '@/components/tools/card/ToolView';
import { ToolFullView } from '@/components/tools/page/ToolFullView';
import { ToolHeader } from '@/components/tools/page/ToolHeader';
import type { ToolCall } from '@/sync/transcript/messageTypes';
import { seededRandom } from '@/utils/seededRandom';
import type { Metadata } from '@/wire/metadata';
import { callOf, FOLDER, sampleCalls } from './sampleCalls';
import { spoil } from './spoil';

const FORMS = ['Cards', 'Compact', 'Pages'] as const;

/**
 * These fields are laid over a completed call. An explicit undefined matters: it removes the
 * result of the sample, which would stay if the key were left out. The keys serve as button titles
 * too.
 */
const STATES: Record<string, Partial<ToolCall>> = {
    Completed: {},
    Running: { state: 'running', result: undefined },
    Failed: { state: 'error', result: 'No such file or directory' },
    'Not run': { state: 'error', result: '<tool_use_error>File has not been read yet.</tool_use_error>' },
    Asking: { state: 'running', result: undefined, permission: { id: 'request', status: 'pending' } },
    Allowed: { permission: { id: 'request', status: 'approved' } },
    Denied: { state: 'error', result: undefined, permission: { id: 'request', status: 'denied', decision: 'abort' } },
};

/**
 * The cast lets two fields pass for the whole type. The path is the folder that the sample files
 * lie in.
 */
const metadata = { path: FOLDER, host: 'laptop' } as Metadata;

/** With a seed, each call is in a random state and has broken data, such as an agent may send. */
function callsOf(state: string, seed: number) {
    // One generator runs through all samples, so a sample added in the middle, or one more draw,
    // changes what the later ones get.
    const random = seededRandom(seed);
    const states = Object.values(STATES);
    return sampleCalls.map((sample) => {
        // Seed 0 means no random choice, and the named state applies. Otherwise a draw of 0.5
        // gives floor(0.5 * 7) = 3, which is "Not run".
        const tool = callOf(sample, seed ? states[Math.floor(random() * states.length)] : STATES[state]);
        // The result is taken from the sample, not from the tool, so even a running or denied call
        // can carry one. Spread last, it replaces what the state had set.
        const spoilt = seed ? { input: spoil(tool.input, random), result: spoil(sample.result, random) } : {};
        return { tool: { ...tool, ...spoilt }, metadata, messages: sample.children ?? [] };
    });
}

/** Every tool, in one form and one state at a time. */
export function ToolsSection() {
    const [form, setForm] = useState<(typeof FORMS)[number]>('Cards');
    // Both values sit in one object because they change together: a state button sets the seed
    // back to 0, and each press of "Odd values" raises it by 1 for another set of damage.
    const [{ state, seed }, setShown] = useState({ state: 'Completed', seed: 0 });
    const choice = (title: string, isChosen: boolean, onPress: () => void) => (
        <RoundButton
            key={title}
            title={title}
            size="small"
            display={isChosen ? 'default' : 'inverted'}
            onPress={onPress}
        />
    );
    // The key of the calls' container joins form, state and seed, so a new choice mounts all cards
    // afresh and none keeps its inner state. Inside it the tool name is the key, which needs
    // distinct names among the samples.
    return (
        <View style={styles.section}>
            <View style={styles.choices}>{FORMS.map((each) => choice(each, each === form, () => setForm(each)))}</View>
            <View style={styles.choices}>
                {Object.keys(STATES).map((each) =>
                    choice(each, !seed && each === state, () => setShown({ state: each, seed: 0 })),
                )}
                {choice('Odd values', seed > 0, () => setShown({ state, seed: seed + 1 }))}
            </View>
            <View key={`${form} ${state} ${seed}`} testID={`${form}: ${seed || state}`} style={styles.calls}>
                {callsOf(state, seed).map((call) => (
                    <View key={call.tool.name} testID={`sample-${call.tool.name}`}>
                        <Text style={styles.name}>{call.tool.name}</Text>
                        {form === 'Pages' ? (
                            <View style={styles.page}>
                                <View style={styles.bar}>
                                    <ToolHeader tool={call.tool} metadata={metadata} />
                                </View>
                                <ToolFullView {...call} />
                            </View>
                        ) : (
                            <ToolCard
                                call={{ ...call, sessionId: 'gallery', messageId: call.tool.name }}
                                compactSetting={form === 'Compact'}
                            />
                        )}
                    </View>
                ))}
            </View>
        </View>
    );
}

const styles = StyleSheet.create((theme) => ({
    section: { gap: 8, maxWidth: 800 },
    choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
    calls: { gap: 6, marginHorizontal: -16, padding: 8, backgroundColor: theme.colors.surface },
    name: { fontSize: 10, color: theme.colors.agentEventText },
    page: { height: 340, borderWidth: 1, borderColor: theme.colors.divider },
    bar: { alignItems: 'center', paddingVertical: 10, paddingHorizontal: 56 },
}));
