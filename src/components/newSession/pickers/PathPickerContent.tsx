/*
 * Lets a person type a folder or pick a recent one, while the parent holds the text. Typing goes
 * up through `onChangeValue`, and the marked row and the note are worked out from the value that
 * comes back. A row with a `projectId` takes another path: it chooses the project and leaves the
 * field alone.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { PixelRatio, type TextInput } from 'react-native';
import { setFieldSelection } from '@/platform/input/fieldSelection';
import { showFieldEnd } from '@/platform/input/showFieldEnd';
import { whenMounted } from '@/platform/screen/whenMounted';
import { typedFolderKey } from '@/utils/paths/comparePaths';
import { formatPathRelativeToHome } from '@/utils/paths/homePath';
import { PickerList } from './PickerList';
import type { NewSessionPickerItem } from './pickerItems';
import { PickerField, PickerHeading, PickerNote, PickerRow } from './pickerParts';
import { resolveFoldersHeight } from './popupPlacement';

interface Props {
    items: readonly NewSessionPickerItem[];
    value: string | null;
    selectedProjectKey: string | null;
    homeDir: string | undefined;
    onChangeValue: (path: string) => void;
    onSelectProject: (projectId: string) => void;
    onDone: () => void;
}

/** Any folder can be typed. Choosing a recent one puts its path into the field, where it can be changed. */
export function PathPickerContent({ items, value, selectedProjectKey, homeDir, ...on }: Props) {
    const field = useRef<TextInput>(null);
    // Keeps the value from the first draw, so the effect below does not run again with each typed
    // character and move the field while someone edits the middle of a path.
    const [firstValue] = useState(value ?? '');
    useLayoutEffect(() => whenMounted(() => field.current && showFieldEnd(field.current, firstValue)), [firstValue]);
    // The typed text and the row keys go through the same function with the same home, so they are
    // compared in one form. An empty result matches no row.
    const typed = typedFolderKey(value, homeDir);
    const matched = typed ? items.find(({ key }) => typedFolderKey(key, homeDir) === typed) : undefined;
    const project = items.find(({ key }) => key === selectedProjectKey);
    // A chosen project wins over a folder that matches the text, so at most one key is marked.
    const markedKey = selectedProjectKey ?? matched?.key;
    // Without a project, the note appears only for text that matches no row. Otherwise the value
    // is falsy and no note is drawn.
    const note = project ? `using project ${project.label}` : typed && !matched && 'using custom path above';

    const choose = ({ key, projectId }: NewSessionPickerItem) => {
        // Must come first: the key of such a row stands for a project and is not a path to put
        // into the field.
        if (projectId) return on.onSelectProject(projectId);
        const path = formatPathRelativeToHome(key, homeDir);
        on.onChangeValue(path);
        // Waits until the new text has had a chance to reach the field, since the caret position
        // is counted in that text. The popup may have closed by then, hence the checks of
        // `field.current`.
        setTimeout(() => {
            field.current?.focus();
            if (field.current) setFieldSelection(field.current, { start: path.length, end: path.length });
        });
    };
    return (
        <>
            <PickerField
                ref={field}
                icon="folder-outline"
                placeholder="Enter project path"
                value={value ?? ''}
                returnKeyType="done"
                onChangeText={on.onChangeValue}
                onSubmitEditing={on.onDone}
            />
            {note ? <PickerNote text={note} /> : null}
            <PickerHeading text="Recent" />
            <PickerList
                items={items}
                maxHeight={resolveFoldersHeight(note ? 2 : 1, PixelRatio.getFontScale())}
                renderRow={(item) => (
                    <PickerRow
                        role="radio"
                        aria-checked={item.key === markedKey}
                        icon="folder-outline"
                        label={item.label}
                        isPath={item.isPath}
                        isMarked={item.key === markedKey}
                        endIcon={item.key === markedKey ? 'checkmark' : undefined}
                        onPress={() => choose(item)}
                    />
                )}
                footer={items.length === 0 ? <PickerNote text="no recent projects yet" /> : null}
            />
        </>
    );
}
