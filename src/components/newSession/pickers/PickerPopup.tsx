/*
 * Places the popup for the open picker and fills it with the matching content. Choices go straight
 * to the draft, and the form and worktree props then bring the result back. The settings picker
 * has a second level, held in `subPicker`, while the other pickers have one. The height reported
 * by the layout feeds back into the position, with an estimate until the first report.
 */
import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { StyleSheet } from 'react-native-unistyles';
import { FloatingPanel } from '@/components/composer/popups/FloatingOverlay';
import { useMenuFocus } from '@/components/kit/menu/useMenuFocus';
import { useNewSessionDraft } from '@/sync/newSession/newSessionDraft';
import type { ModeChoices } from '@/sync/newSession/start/startModes';
import { chooseComputer, chooseFolder, chooseProject, chooseWorktree } from '../form/draftChanges';
import type { NewSessionForm } from '../form/newSessionForm';
import type { WorktreeChoice } from '../form/useWorktreeChoice';
import { ComposerSettingsContent, ComposerSettingsPickerContent } from './ComposerSettings';
import { PathPickerContent } from './PathPickerContent';
import { PickerContent } from './PickerContent';
import { getAgentPickerItems, getComputerPickerItems, getModePickerItems, getSettingsItems } from './pickerItems';
import { NEW_SESSION_PICKER_LAYERS, type PickerKind } from './pickerState';
import {
    estimatePopupHeight,
    MAX_MODES_HEIGHT,
    MAX_POPUP_HEIGHT,
    type PopupSurroundings,
    resolvePopupTop,
} from './popupPlacement';

interface Props {
    picker: PickerKind;
    form: NewSessionForm;
    worktree: WorktreeChoice;
    around: PopupSurroundings;
    onClose: () => void;
}

/** The open picker in its place. It is mounted anew each time, so the settings always begin with their list. */
export function PickerPopup(props: Props) {
    const { picker, form, around } = props;
    // Null shows the list of settings, and a key shows the options of that setting.
    const [subPicker, setSubPicker] = useState<keyof ModeChoices | null>(null);
    // The last one holds until another is told: a browser says nothing if the next content is just as high.
    const [measuredHeight, setMeasuredHeight] = useState<number>();
    const menu = useMenuFocus(subPicker);
    const settings = getSettingsItems(form.harness, form.modes);
    // Looked up in the present settings, so a key that is no longer among them falls back to the
    // list.
    const opened = settings.find(({ key }) => key === subPicker);

    // Used only if neither branch below replaces it.
    let content: ReactNode = <MainPicker {...props} />;
    if (opened) {
        const { options, selected } = form.modes[opened.key];
        // Picks the setter that belongs to the open setting, then returns to the list instead of
        // closing the popup, so several settings can be changed in turn.
        const choose = (key: string) => {
            const { setPermissionMode, setModelMode, setEffortLevel } = useNewSessionDraft.getState();
            ({ permission: setPermissionMode, model: setModelMode, effort: setEffortLevel })[opened.key](key);
            setSubPicker(null);
        };
        content = (
            <ComposerSettingsPickerContent
                title={opened.label}
                items={getModePickerItems(options)}
                selectedKey={selected?.key}
                onBack={() => setSubPicker(null)}
                onSelect={choose}
            />
        );
    } else if (picker === 'settings') {
        content = <ComposerSettingsContent items={settings} onSelect={setSubPicker} />;
    }
    const rows = picker === 'settings' ? settings.length : form.harnesses.length;
    // The estimate serves only until the first layout. `rows` is the number of settings or else of
    // harnesses, whichever picker is open.
    const height = measuredHeight ?? estimatePopupHeight(picker, rows);
    const top = resolvePopupTop(picker, height, around);
    // On a phone that lies sideways, the keyboard leaves less than a popup's height.
    const room =
        around.windowHeight - around.safeArea.bottom - around.lift - resolvePopupTop('agent', Infinity, around);
    // The panel gets the smaller of this limit and the room, but at least 60: with a room of 40,
    // `Math.min` gives at most 40 and `Math.max` raises it to 60.
    const most = opened ? MAX_MODES_HEIGHT : MAX_POPUP_HEIGHT;
    // The measured height is rounded, so layouts that differ by a fraction of a point mostly give
    // the same number and no new draw.
    return (
        <View
            testID="new-session-popup"
            style={[styles.place, { top }]}
            onLayout={({ nativeEvent }) => setMeasuredHeight(Math.round(nativeEvent.layout.height))}
        >
            <FloatingPanel maxHeight={Math.max(60, Math.min(most, room))} exitImmediately>
                <View ref={menu} style={styles.content}>
                    {content}
                </View>
            </FloatingPanel>
        </View>
    );
}

function MainPicker({ picker, form, worktree, onClose }: Props) {
    // Makes the choice before it closes the popup. The result takes a key, as the `onSelect` of
    // the lists expects.
    const closeAfter = (choose: (key: string) => void) => (key: string) => {
        choose(key);
        onClose();
    };
    switch (picker) {
        // Without a computer the selected key is undefined, and no row is marked.
        case 'machine':
            return (
                <PickerContent
                    items={getComputerPickerItems(form.computers)}
                    selectedKey={form.computer?.id}
                    searchPlaceholder="search machines..."
                    onSelect={closeAfter(chooseComputer)}
                />
            );
        // Typing and picking a folder leave the popup open, as the path can still be changed.
        // Choosing a project or submitting the field closes it. `chooseFolder` runs for each
        // change of the text and also drops a chosen worktree.
        case 'path':
            return (
                <PathPickerContent
                    items={form.pathRows}
                    value={form.draft.selectedPath}
                    selectedProjectKey={form.selectedProjectKey}
                    homeDir={form.homeDir}
                    onChangeValue={chooseFolder}
                    onSelectProject={closeAfter((projectId) => chooseProject(projectId, form))}
                    onDone={onClose}
                />
            );
        case 'worktree':
            return (
                <PickerContent
                    fixedItems={worktree.fixedRows}
                    items={worktree.rows}
                    selectedKey={worktree.selection}
                    searchPlaceholder={form.usesProject ? 'search workspaces...' : 'search worktrees...'}
                    onSelect={(key) => {
                        // A press right after the number of rows changed may have been meant for
                        // another row. It is dropped and the popup stays open, so the person can
                        // press again.
                        if (worktree.hasSettled()) closeAfter(chooseWorktree)(key);
                    }}
                />
            );
        // The mark follows the resolved harness, which can differ from the draft's agent until
        // `settleDraft` has corrected that.
        case 'agent':
            return (
                <PickerContent
                    items={getAgentPickerItems(form.harnesses)}
                    selectedKey={form.harness}
                    onSelect={closeAfter((key) => useNewSessionDraft.getState().setAgentType(key))}
                />
            );
        // `PickerPopup` puts its own content in place of this one for the settings, so there is
        // nothing to draw here.
        case 'settings':
            return null;
    }
}

const styles = StyleSheet.create({
    place: { position: 'absolute', left: 20, right: 20, zIndex: NEW_SESSION_PICKER_LAYERS.popup },
    content: { flexShrink: 1, paddingVertical: 8 },
});
