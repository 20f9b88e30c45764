/*
 * Lets the user edit a title and a text that the caller holds, and saves them from the header. The
 * form itself keeps only the phase: editing, saving or saved. Saving locks the fields, and a
 * failure unlocks them with the text intact. Success first forgets the unsaved copy, then lifts
 * the guard against leaving, and only then leaves. Any other way out with unsaved text goes
 * through a question.
 */
import { Stack, useNavigation } from 'expo-router';
import { usePreventRemove } from 'expo-router/react-navigation';
import { type Ref, useEffect, useRef, useState } from 'react';
import { TextInput, type TextInputProps, View } from 'react-native';
import { KeyboardAvoidingView } from 'react-native-keyboard-controller';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { primaryColors } from '@/components/kit/buttons/primaryColors';
import { layout } from '@/components/kit/dimensions/layout';
import { HeaderButton } from '@/components/kit/header/HeaderButton';
import { ItemList } from '@/components/kit/list/ItemList';
import { Text } from '@/components/kit/Text';
import { Typography } from '@/constants/Typography';
import { useWhenShown } from '@/hooks/navigation/useWhenShown';
import { Modal } from '@/modal/Modal';
import { tellFailure } from '@/modal/tellFailure';
import { t } from '@/text/t';
import { type ArtifactFields, toSaved } from './artifactFields';

interface ArtifactFormProps {
    headerTitle: string;
    /**
     * The caller owns the values: a keystroke shows only once the changed fields come back through
     * this property.
     */
    fields: ArtifactFields;
    onChange: (fields: ArtifactFields) => void;
    canSave: boolean;
    /** Leaving the screen would lose something that was typed. */
    isUnsaved: boolean;
    /**
     * Must reject when saving fails, since the resolved value is ignored and anything but a
     * rejection counts as saved.
     */
    save: (title: string | null, body: string | null) => Promise<unknown>;
    /** What the person is told when saving fails. */
    failure: string;
    /** Called once what was typed is saved or discarded. */
    forget: () => void;
    /** Leaves the screen once the document is saved. */
    leave: () => void;
}

/** Title and text of a document, with Save in the header. What was typed is discarded only if the user says so. */
export function ArtifactForm(props: ArtifactFormProps) {
    const { headerTitle, fields, onChange, canSave, isUnsaved, failure, forget } = props;
    // Goes from editing to saving, then back to editing on failure or on to saved, which is final.
    const [phase, setPhase] = useState<'editing' | 'saving' | 'saved'>('editing');
    // Keeps the first function passed in. Callers may pass a new one at each render, and the
    // effect below would then run again and leave twice. The arrow around it stops React from
    // calling it as the initializer.
    const [leave] = useState(() => props.leave);
    const bodyField = useRef<TextInput>(null);
    const whenShown = useWhenShown();
    useDiscardQuestion(isUnsaved && phase !== 'saved', forget);
    // Leaves after the render in which the guard is off. Called directly from the save, it would
    // still meet the guard and raise the question about discarding.
    useEffect(() => {
        if (phase === 'saved') leave();
    }, [phase, leave]);

    const save = async () => {
        const saved = toSaved(fields);
        // Returns before the phase changes, so the fields stay open for typing.
        if (!saved) return tellFailure(t('artifacts.emptyFieldsError'));
        // Locks the fields, so that nothing can be typed that this save would miss and the form
        // would then forget.
        setPhase('saving');
        try {
            await props.save(saved.title, saved.body);
        } catch {
            tellFailure(failure);
            return setPhase('editing');
        }
        // Not only when the form leaves: a browser's Back may have closed it meanwhile.
        forget();
        // This wait comes before the last phase because reaching that phase is what triggers the
        // leave.
        await whenShown();
        setPhase('saved');
    };
    const editable = phase === 'editing';
    const headerRight = () => (
        <HeaderButton label={t('common.save')} disabled={!canSave} isBusy={!editable} onPress={save} />
    );
    return (
        <KeyboardAvoidingView automaticOffset behavior="padding" style={page}>
            <Stack.Screen options={{ headerTitle, headerRight }} />
            <ItemList keyboardShouldPersistTaps="handled">
                <View style={styles.column}>
                    <Field
                        label={t('artifacts.titleLabel')}
                        placeholder={t('artifacts.titlePlaceholder')}
                        value={fields.title}
                        editable={editable}
                        returnKeyType="next"
                        submitBehavior="submit"
                        onSubmitEditing={() => bodyField.current?.focus()}
                        onChangeText={(title) => onChange({ ...fields, title })}
                    />
                    <Field
                        ref={bodyField}
                        label={t('artifacts.bodyLabel')}
                        placeholder={t('artifacts.bodyPlaceholder')}
                        value={fields.body}
                        editable={editable}
                        multiline
                        numberOfLines={10}
                        onChangeText={(body) => onChange({ ...fields, body })}
                    />
                </View>
            </ItemList>
        </KeyboardAvoidingView>
    );
}

function useDiscardQuestion(isUnsaved: boolean, forget: () => void): void {
    const navigation = useNavigation();
    // While the flag is true, React Navigation holds back the removal of the screen and passes the
    // blocked action here.
    usePreventRemove(isUnsaved, async ({ data }) => {
        const options = { confirmText: t('common.discard'), destructive: true };
        const agreed = await Modal.confirm(
            t('artifacts.discardChanges'),
            t('artifacts.discardChangesDescription'),
            options,
        );
        // Without consent nothing more happens: the action stays blocked and the text remains.
        if (!agreed) return;
        forget();
        // Repeats the very action that was held back, so the user ends up where they were heading,
        // be it one step back or elsewhere.
        navigation.dispatch(data.action);
    });
}

/**
 * Properties set after the spread win over the caller's, so a caller's own style, onFocus or
 * onBlur would have no effect. The ref travels with the rest to the input.
 */
function Field({ label, ...input }: TextInputProps & { label: string; ref?: Ref<TextInput> }) {
    // This is the colour of the placeholder; its text is among the spread properties.
    const { placeholder } = useUnistyles().theme.colors.input;
    const [isFocused, setFocused] = useState(false);
    return (
        <View style={styles.labelled}>
            <Text style={styles.label}>{label}</Text>
            <TextInput
                disableFullscreenUI
                {...input}
                aria-label={label}
                placeholderTextColor={placeholder}
                autoCapitalize="sentences"
                style={[styles.field, input.multiline && styles.tall, isFocused && styles.focused]}
                onFocus={() => setFocused(true)}
                onBlur={() => setFocused(false)}
            />
        </View>
    );
}

const page = { flex: 1 };

/**
 * The focus style stands last in the field's list, so that its border colour replaces the
 * divider's. Both use the same border width, so focusing does not shift the layout.
 */
const styles = StyleSheet.create((theme) => ({
    column: { alignSelf: 'center', width: '100%', maxWidth: layout.maxWidth, gap: 24, padding: 16 },
    labelled: { gap: 8 },
    label: { ...Typography.default('semiBold'), fontSize: 13, color: theme.colors.groupped.sectionTitle },
    field: {
        ...Typography.default(),
        paddingHorizontal: 16,
        paddingVertical: 14,
        borderWidth: 1,
        borderRadius: 14,
        borderColor: theme.colors.divider,
        fontSize: 16,
        lineHeight: 22,
        color: theme.colors.text,
        backgroundColor: theme.colors.surface,
    },
    tall: { minHeight: 200, textAlignVertical: 'top' },
    focused: { borderColor: primaryColors(theme).background },
}));
