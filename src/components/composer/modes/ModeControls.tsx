/*
 * Shows what the composer's modes are set to, and reports which menu should open. The phone
 * version gives permission, model and effort a trigger each, while the wide version sums them up
 * beside one gear and may add a button for the agent. Neither keeps state: the owner passes in
 * openMenu, and a press goes back to it through onOpen. What may be changed and how it is worded
 * comes from modeChoices, so both versions follow the same rules.
 */
import type { ReactNode } from 'react';
import { Pressable, View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { StartCutText } from '@/components/kit/StartCutText';
import { Text } from '@/components/kit/Text';
import { hapticsLight } from '@/platform/input/haptics';
import { spokenValue } from '@/platform/screen/spokenValue';
import { getPermissionModeShortLabel, hackMode } from '@/sync/agents/modeLabels';
import { t } from '@/text/t';
import { SmallButton } from '../actions/SmallButton';
import type { AgentInputProps, ModeProps } from '../agentInputProps';
import { resolveMobileComposerMenuGeometry } from '../composerMetrics';
import {
    agentLabel,
    canChangeEffort,
    canChangeModel,
    canChangePermission,
    modelControlValue,
    permissionControlLabel,
} from './modeChoices';
import type { MenuKind } from './useComposerMenu';

interface Props {
    modes: ModeProps & Pick<AgentInputProps, 'onAgentClick'>;
    /**
     * The menu that is open now, or null. It is used only to tell a screen reader which button is
     * expanded.
     */
    openMenu: MenuKind | null;
    onOpen: (kind: MenuKind) => void;
}

/** The current permission mode, model and effort. Each of them opens its own menu. */
export function PhoneModeControls({ modes, ...menu }: Props) {
    // Without a mode there may be no label either. The trigger then shows the shield in its place.
    const permission = getPermissionModeShortLabel(modes.permissionMode && hackMode(modes.permissionMode));
    // The title also stands in for a missing model name, and effort does the same below. Those two
    // triggers have no icon to fall back on and would otherwise be blank.
    const model = t('agentInput.model.title');
    const effort = t('agentInput.effort.title');
    // Permission and effort disappear if they cannot be changed, but the model stays and is only
    // disabled. The flexible space keeps model and effort at the far end, even if there is no
    // permission control before it. The dot belongs to the effort part, so it never stands behind
    // the model alone.
    return (
        <>
            {canChangePermission(modes) ? (
                <Trigger {...menu} kind="permission" label={permissionControlLabel(modes)} value={permission}>
                    <Icon name="shield-outline" size={18} style={styles.quiet} />
                </Trigger>
            ) : null}
            <View style={styles.space} />
            <Trigger
                {...menu}
                kind="model"
                label={model}
                value={modelControlValue(modes) ?? model}
                isDisabled={!canChangeModel(modes)}
            />
            {canChangeEffort(modes) ? (
                <>
                    <Text aria-hidden style={styles.value}>
                        ·
                    </Text>
                    <Trigger {...menu} kind="effort" label={effort} value={modes.effortLevel?.name ?? effort} />
                </>
            ) : null}
        </>
    );
}

/**
 * What the phone's controls say, as one line. A line that is too long is cut at its end, so the permission mode, which
 * matters most, comes first.
 */
function describeModes(modes: ModeProps): string {
    const permission = canChangePermission(modes) && modes.permissionMode;
    // An entry is false, null or undefined if that mode cannot be changed or has no name. The
    // model's name is not tied to whether it can be changed.
    const words = [
        permission && getPermissionModeShortLabel(hackMode(permission)),
        modelControlValue(modes),
        canChangeEffort(modes) && modes.effortLevel?.name,
    ];
    // Missing entries are dropped before joining, so no separator is left over: with a permission
    // label P, no model name and an effort E, the line is "P · E". With nothing to say it is
    // empty.
    return words.filter(Boolean).join(' · ');
}

/** A gear opens one menu for all three, and the text beside it says what they are set to. */
export function WideModeControls({ modes, openMenu, onOpen }: Props) {
    // As constants, the handler and the agent type keep the result of the check below, so
    // onAgentClick can be called inside the press handler without asking again.
    const { onPermissionModeChange, agentType, onAgentClick } = modes;
    // The gear depends on the permission handler alone. Its one menu goes by the kind
    // 'permission', so that is the kind it opens and the one its expanded state is compared with.
    // The agent button needs both an agent and a handler.
    return (
        <>
            {onPermissionModeChange ? (
                <SmallButton
                    label={permissionControlLabel(modes)}
                    icon="settings-outline"
                    value={describeModes(modes)}
                    aria-expanded={openMenu === 'permission'}
                    onPress={() => onOpen('permission')}
                />
            ) : null}
            {agentType && onAgentClick ? (
                <SmallButton
                    showsLabel
                    label={agentLabel(agentType)}
                    icon="hardware-chip-outline"
                    onPress={() => {
                        hapticsLight();
                        onAgentClick();
                    }}
                />
            ) : null}
        </>
    );
}

/**
 * Worked out once, since it depends on neither theme nor props. Trigger looks its layout up by
 * kind, so a new MenuKind needs an entry here.
 */
const geometry = {
    permission: resolveMobileComposerMenuGeometry('permission'),
    model: resolveMobileComposerMenuGeometry('model'),
    effort: resolveMobileComposerMenuGeometry('effort'),
};

interface TriggerProps extends Omit<Props, 'modes'> {
    kind: MenuKind;
    label: string;
    /**
     * Null and the empty string both count as missing, and show the children instead.
     */
    value: string | null;
    isDisabled?: boolean;
    /** Shown in place of a missing value. */
    children?: ReactNode;
}

/**
 * One control of the phone's row. The label is not drawn, it is only spoken together with the
 * value, so the visible text can stay short.
 */
function Trigger({ kind, label, value, isDisabled, children, openMenu, onOpen }: TriggerProps) {
    // The permission frame has no width of its own. With only the shield it would be 18 plus 4 and
    // 8 of padding, so 30 wide, and fingerWide raises that to 44.
    return (
        <Pressable
            role="button"
            {...spokenValue(label, value ?? undefined)}
            aria-expanded={openMenu === kind}
            disabled={isDisabled}
            style={({ pressed }) => [
                geometry[kind].frame,
                kind === 'permission' && styles.fingerWide,
                styles.trigger,
                pressed && styles.pressed,
                isDisabled && styles.disabled,
            ]}
            onPress={() => onOpen(kind)}
        >
            <View style={geometry[kind].content}>
                {value ? (
                    // Only a model's name is ever cut, and models often differ in its end.
                    <StartCutText maxFontSizeMultiplier={1.2} style={styles.value}>
                        {value}
                    </StartCutText>
                ) : (
                    children
                )}
            </View>
        </Pressable>
    );
}

/**
 * On the web the focus outline is drawn 2 inside the edge, so a parent that hides its overflow
 * does not cut it off. The value may shrink, which lets a long model name give way when its frame
 * gets narrower.
 */
const styles = StyleSheet.create((theme) => ({
    space: { flex: 1 },
    trigger: { _web: { outlineOffset: -2 } },
    fingerWide: { minWidth: 44 },
    pressed: { opacity: 0.7 },
    disabled: { opacity: 0.58 },
    value: { flexShrink: 1, fontSize: 13, color: theme.colors.textSecondary },
    quiet: { color: theme.colors.textSecondary },
}));
