/*
 * Asks for one line of text in a dialog card with a cancel and a confirm button. The typed text
 * lives in local state and leaves only through `onConfirm`, which gets the text on confirmation
 * and null on cancelling. The Done key of the keyboard confirms just as the button does.
 */
import { useState } from 'react';
import { TextInput } from 'react-native';
import { StyleSheet, useUnistyles } from 'react-native-unistyles';
import { Typography } from '@/constants/Typography';
import { t } from '@/text/t';
import { BaseModal } from './BaseModal';
import { DialogCard } from './DialogCard';
import type { PromptEntry } from './modalTypes';
import { useDialogFocus } from './useDialogFocus';

/**
 * Input types without an entry here, such as `plain-text` and `secure-text`, get the default
 * keyboard. A secure text is hidden by `secureTextEntry` instead.
 */
const KEYBOARDS = { 'email-address': 'email-address', numeric: 'numeric' } as const;

interface Props {
    config: PromptEntry;
    /** The text as typed, or null for none. */
    onConfirm: (text: string | null) => void;
}

export function PromptDialog({ config, onConfirm }: Props) {
    const { defaultValue = '', placeholder, inputType, cancelText, confirmText } = config;
    // `defaultValue` counts only on the first render. `ModalProvider` keys each dialog by its id,
    // so the next prompt doesn't inherit this text.
    const [text, setText] = useState(defaultValue);
    const field = useDialogFocus();
    const { input } = useUnistyles().theme.colors;

    // Null means cancelled. Confirming an empty field sends an empty text, which callers can tell
    // apart.
    const cancel = () => onConfirm(null);
    const confirm = () => onConfirm(text);
    // `cancel` discards what was typed, so the backdrop is turned off as a way to close.
    return (
        <BaseModal closeOnBackdrop={false} onClose={cancel}>
            <DialogCard
                title={config.title}
                message={config.message}
                buttons={[
                    { text: cancelText ?? t('common.cancel'), style: 'cancel', onPress: cancel },
                    { text: confirmText ?? t('common.ok'), onPress: confirm },
                ]}
            >
                <TextInput
                    disableFullscreenUI
                    ref={field}
                    aria-label={config.title}
                    value={text}
                    placeholder={placeholder}
                    placeholderTextColor={input.placeholder}
                    secureTextEntry={inputType === 'secure-text'}
                    keyboardType={KEYBOARDS[inputType as keyof typeof KEYBOARDS] ?? 'default'}
                    autoCapitalize="none"
                    autoComplete="off"
                    autoCorrect={false}
                    returnKeyType="done"
                    style={styles.field}
                    onChangeText={setText}
                    onSubmitEditing={confirm}
                />
            </DialogCard>
        </BaseModal>
    );
}

const styles = StyleSheet.create((theme) => ({
    field: {
        ...Typography.default(),
        width: '100%',
        minHeight: 36,
        paddingHorizontal: 10,
        paddingVertical: 0,
        borderWidth: 1,
        borderRadius: 8,
        borderColor: theme.colors.divider,
        fontSize: 14,
        color: theme.colors.text,
        backgroundColor: theme.colors.input.background,
    },
}));
