/*
 * Draws the panel that shows and changes where the next session runs. It has a collapsed layout,
 * with the folder in a row and the other two choices as small buttons, and an expanded one with a
 * full row for each. The panel keeps nothing but whether it is expanded: the choices come in
 * through `form` and `worktree`, and a press goes out through `onPick`, which tells the parent
 * which picker is meant. At most one notice about the connection stands among the rows.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { SmallButton } from '@/components/composer/actions/SmallButton';
import { useLeftOver } from '@/components/kit/decision/useLeftOver';
import { Icon, type IconName } from '@/components/kit/Icon';
import { AnimatedCollapsible } from '@/components/kit/motion/AnimatedCollapsible';
import { StartCutText } from '@/components/kit/StartCutText';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { NO_WORKTREE } from '@/sync/newSession/start/jorviAgentSpawn';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { useIsDataReady } from '@/sync/storage/hooks/sessionHooks';
import { t } from '@/text/t';
import type { NewSessionForm } from './form/newSessionForm';
import type { WorktreeChoice } from './form/useWorktreeChoice';
import type { PickerKind } from './pickers/pickerState';

/**
 * The parent owns the pickers. `onPick` names the one that was pressed, and `onResize` is called
 * just before the panel changes its layout.
 */
interface Props {
    form: NewSessionForm;
    worktree: Pick<WorktreeChoice, 'selection' | 'label'>;
    onPick: (picker: PickerKind) => void;
    onResize: () => void;
}

/**
 * The keys are picker names too: `row` uses one key to find the icon and the label and then hands
 * it to `onPick`. A new entry therefore needs a label below and a kind in `PickerKind`.
 */
const icons = { machine: 'desktop-outline', path: 'folder-outline', worktree: 'git-branch-outline' } as const;

/** Where the session will work: computer, folder and worktree. */
export function ConfigPanel({ form, worktree, onPick, onResize }: Props) {
    // Local state, so the panel is collapsed again whenever it is mounted anew.
    const [isExpanded, setExpanded] = useState(false);
    const isDataReady = useIsDataReady();
    const { isOffline } = form;
    // Both layouts read these, so a choice has the same words in a row and on a small button.
    // Without a chosen computer the label asks for one.
    const labels = {
        machine: form.computer?.name ?? 'Select machine',
        path: form.folderLabel,
        worktree: worktree.label,
    };
    // A function and not a component: its result is a plain `Row` element, so drawing the panel
    // again does not mount the rows anew.
    const row = (picker: keyof typeof icons, disabled = false) => (
        <Row
            icon={icons[picker]}
            label={labels[picker]}
            hasChevron={isExpanded}
            disabled={disabled}
            onPress={() => onPick(picker)}
        />
    );
    // One element for both layouts. It stands at the end of the first line in each, and its label
    // and icon tell what the next press does.
    const resize = (
        <SmallButton
            label={t(isExpanded ? 'common.collapse' : 'common.expand')}
            icon={isExpanded ? 'chevron-up' : 'chevron-down'}
            onPress={() => {
                // Comes before the change of layout. `NewSession` passes its `close` here, so an
                // open picker goes away instead of staying beside a panel whose height is about to
                // change.
                onResize();
                setExpanded(!isExpanded);
            }}
        />
    );
    const isLineDown = useIsLineDown();
    // `computers` counts the chosen one too, so others exist only from two on. With a single
    // computer the hint to switch would lead nowhere.
    const offline = { isKez: form.harness === 'kez', hasOthers: form.computers.length > 1 };
    // Starts with the state of the chosen computer. The check below may overwrite it, so the two
    // notices never show together.
    let notice = isOffline ? <OfflineNotice {...offline} /> : null;
    // This notice replaces the one above: without a connection, the app may not know which computers are online.
    if (isLineDown) notice = <Notice title={t('status.lineDown')} />;
    // The keys matter: both branches have the same component in the same place, and without them
    // React would keep one instance and merely swap its children. With them each layout is mounted
    // afresh. While the computer is offline, the expanded layout disables folder and worktree but
    // leaves the computer's row open, so that another can be chosen. The notice stands right under
    // that row there, and below the small buttons in the collapsed layout.
    return (
        <View testID="new-session-panel">
            {isExpanded ? (
                <AnimatedCollapsible key="expanded">
                    <Line>
                        {row('machine')}
                        {resize}
                    </Line>
                    {notice}
                    <Line>{row('path', isOffline)}</Line>
                    <Line>{row('worktree', isOffline)}</Line>
                </AnimatedCollapsible>
            ) : (
                <AnimatedCollapsible key="collapsed">
                    <Line>
                        {row('path')}
                        {resize}
                    </Line>
                    <Line>
                        <SmallButton
                            label={labels.machine}
                            icon={icons.machine}
                            // The name of the only computer says nothing. Whether there is none is known only once the
                            // data is ready.
                            showsLabel={form.computers.length > 1 || (isDataReady && !form.computer)}
                            onPress={() => onPick('machine')}
                        >
                            <Icon name={icons.machine} size={18} style={isOffline ? styles.offline : styles.quiet} />
                        </SmallButton>
                        <SmallButton
                            label={labels.worktree}
                            icon={icons.worktree}
                            // The name of a worktree always shows. Otherwise the person might look for the changes
                            // in the folder itself.
                            showsLabel={worktree.selection !== NO_WORKTREE}
                            onPress={() => onPick('worktree')}
                        />
                    </Line>
                    {notice}
                </AnimatedCollapsible>
            )}
        </View>
    );
}

const Line = ({ children }: { children: ReactNode }) => <View style={styles.line}>{children}</View>;

/**
 * `icon` does more than decorate: `Row` also recognises the folder's row by it.
 */
interface RowProps {
    icon: IconName;
    label: string;
    hasChevron: boolean;
    disabled: boolean;
    onPress: () => void;
}

/**
 * One choice in full width. It shows the label that it is given and keeps no state of its own
 * about the choice.
 */
function Row({ icon, label, hasChevron, disabled, onPress }: RowProps) {
    // The panel grows upwards, so a row comes up where "Expand" was.
    const isLeftOver = useLeftOver(icon);
    // The folder's row leaves the cut to the default of `StartCutText`, while the others ask for
    // one in the middle. `disabled` comes last in the style list, so its opacity wins over that of
    // `pressed`.
    return (
        <Pressable
            role="button"
            aria-label={label}
            disabled={disabled}
            style={({ pressed }) => [styles.row, pressed && styles.pressed, disabled && styles.disabled]}
            onPress={(press) => {
                // A press that `useLeftOver` reports as left over is dropped here, before the
                // parent hears of it.
                if (!isLeftOver(press)) onPress();
            }}
        >
            <Icon name={icon} size={18} style={styles.quiet} />
            <StartCutText ellipsizeMode={icon === icons.path ? undefined : 'middle'} style={styles.label}>
                {label}
            </StartCutText>
            {hasChevron ? <Icon name="chevron-down" size={14} style={styles.quiet} /> : null}
        </Pressable>
    );
}

/**
 * Builds the help line by line: first what to do about this computer, then, if there are others,
 * the hint to switch. With two computers the text has two lines, with one it has a single line.
 */
function OfflineNotice({ isKez, hasOthers }: { isKez: boolean; hasOthers: boolean }) {
    const help = [isKez ? 'Ombrix Agent is offline on this computer' : t('machine.offlineHelp')];
    if (hasOthers) help.push(t('newSession.switchMachinesHint'));
    return <Notice title={t('newSession.machineOffline')} help={help.join('\n')} />;
}

/**
 * The shared look of both notices. Without `help`, as when the line is down, the title stands
 * alone.
 */
function Notice({ title, help }: { title: string; help?: string }) {
    return (
        <View style={styles.notice}>
            <Icon name="cloud-offline-outline" size={18} style={styles.offline} />
            <View style={styles.noticeWords}>
                <Text style={[styles.noticeTitle, styles.offline]}>{title}</Text>
                {help ? <Text style={styles.help}>{help}</Text> : null}
            </View>
        </View>
    );
}

/**
 * `row` takes all the width that is left in its `line`, which pushes the resize button to the
 * edge. `noticeWords` does the same beside the cloud, so long help wraps within the panel.
 */
const styles = StyleSheet.create((theme) => ({
    line: { flexDirection: 'row', alignItems: 'center', minHeight: 48 },
    row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 48, paddingHorizontal: 13 },
    pressed: { opacity: 0.7 },
    disabled: { opacity: 0.4 },
    label: { flexShrink: 1, fontSize: 16, color: theme.colors.text },
    quiet: { color: theme.colors.button.secondary.tint },
    offline: { color: theme.colors.status.disconnected },
    notice: { flexDirection: 'row', gap: 12, paddingHorizontal: 13, paddingVertical: 8 },
    noticeWords: { flex: 1, gap: 4 },
    noticeTitle: { ...Typography.default('semiBold'), fontSize: 14, lineHeight: 18 },
    help: { fontSize: 13, lineHeight: 19, color: theme.colors.textSecondary },
}));
