/*
 * Lays out buttons, switches, a settings menu and a theme button for trying by hand. The plain
 * buttons do nothing when pressed; their rows compare sizes, the inverted display, and the busy
 * and disabled states. The switches, the menu and the theme button are components of their own,
 * each with its own state, so using one does not draw the others again. Of all these controls, the
 * theme button alone reaches beyond the gallery, because it applies the preference that it steps
 * to.
 */
import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { RoundButton } from '@/components/kit/buttons/RoundButton';
import { Switch } from '@/components/kit/buttons/Switch';
import { NativeSettingsMenu } from '@/components/kit/menu/NativeSettingsMenu';
import { Text } from '@/components/kit/Text';
import {
    applyThemePreference,
    nextThemePreference,
    type ThemePreference,
} from '@/components/kit/theme/themePreference';
import { delay } from '@/utils/async/time';

/**
 * Gives the "Two seconds" button a promise that stays pending for 2000 ms, long enough to see what
 * the button does while its action runs.
 */
const wait = () => delay(2000);

/**
 * The first two button rows differ only in display, and "Large" passes no size, so it shows the
 * default one.
 */
export function ControlsSection() {
    return (
        <View style={styles.list}>
            <Row>
                <RoundButton title="Large" onPress={() => {}} />
                <RoundButton title="Normal" size="normal" onPress={() => {}} />
                <RoundButton title="Small" size="small" onPress={() => {}} />
            </Row>
            <Row>
                <RoundButton title="Large" display="inverted" onPress={() => {}} />
                <RoundButton title="Normal" display="inverted" size="normal" onPress={() => {}} />
                <RoundButton title="Small" display="inverted" size="small" onPress={() => {}} />
            </Row>
            <Row>
                <RoundButton title="Busy" size="normal" loading />
                <RoundButton title="Disabled" size="normal" disabled />
                <RoundButton title="Two seconds" size="normal" action={wait} />
            </Row>
            <Switches />
            <Menu />
            <Row>
                <ThemeButton />
            </Row>
        </View>
    );
}

const Row = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>;

/**
 * Both live switches hang on one counter, so pressing either flips both and they stay opposite to
 * each other. The note beside them shows that a press counts once.
 */
function Switches() {
    const [changes, setChanges] = useState(0);
    // Even counts mean on: 0 is on, 1 is off, 2 is on again.
    const isOn = changes % 2 === 0;
    // Ignores the value that the switch reports and just counts. The updater form keeps the count
    // right if two changes come before the next draw.
    const change = () => setChanges((before) => before + 1);
    return (
        <Row>
            <Switch aria-label="On" value={isOn} onValueChange={change} />
            <Switch aria-label="Off" value={!isOn} onValueChange={change} />
            <Switch aria-label="Disabled" value disabled />
            <Text style={styles.note}>Changed {changes} times</Text>
        </Row>
    );
}

/**
 * Keeps the chosen key in state and hands it back as selectedKey, so the mark moves only because
 * onSelect stores the new key.
 */
function Menu() {
    const [grouping, setGrouping] = useState('project');
    // The groups are built on each draw, since selectedKey has to follow the state. The first
    // group has one disabled option; the second has no selectedKey and an empty label, which shows
    // a group of plain actions without a heading.
    const groups = [
        {
            key: 'grouping',
            label: 'Grouping',
            selectedKey: grouping,
            options: [
                { key: 'project', label: 'By project' },
                { key: 'none', label: 'None' },
                { key: 'machine', label: 'By computer', disabled: true },
            ],
            onSelect: setGrouping,
        },
        { key: 'more', label: '', options: [{ key: 'appearance', label: 'Appearance' }], onSelect: () => {} },
    ];
    return (
        <NativeSettingsMenu groups={groups} accessibilityLabel="Display options" style={styles.menuTrigger}>
            <Text style={styles.text}>Display options</Text>
        </NativeSettingsMenu>
    );
}

/**
 * Each press moves one step on in the order that nextThemePreference defines, and the title names
 * the step reached.
 */
function ThemeButton() {
    const [preference, setPreference] = useState<ThemePreference>('adaptive');
    const change = () => {
        // Worked out once and used twice, so the title and the applied theme agree. Reading
        // preference after setPreference would still give the old value in this handler.
        const next = nextThemePreference(preference);
        setPreference(next);
        applyThemePreference(next);
    };
    return <RoundButton title={`Theme: ${preference}`} size="normal" onPress={change} />;
}

const styles = StyleSheet.create((theme) => ({
    list: { gap: 16, alignItems: 'flex-start' },
    row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 12 },
    menuTrigger: { minHeight: 44, justifyContent: 'center' },
    text: { fontSize: 16, color: theme.colors.textLink },
    note: { fontSize: 13, color: theme.colors.textSecondary },
}));
