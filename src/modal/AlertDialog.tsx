/*
 * Turns a dialog entry into a card with buttons inside a modal window. A confirm entry gets two
 * fixed buttons that answer through `onConfirm` with false or true. An alert entry brings its own
 * buttons, and each is wrapped so that it closes the dialog before it runs its action.
 */
import { BaseModal } from './BaseModal';
import { DialogCard } from './DialogCard';
import type { AlertButton, AlertEntry, ConfirmEntry } from './modalTypes';

interface Props {
    config: AlertEntry | ConfirmEntry;
    onClose: () => void;
    onConfirm: (isConfirmed: boolean) => void;
}

export function AlertDialog({ config, onClose, onConfirm }: Props) {
    if (config.type === 'confirm') {
        const { cancelText, confirmText, destructive } = config;
        return (
            // Without `onClose`: only its buttons end a question.
            <BaseModal>
                <DialogCard
                    {...config}
                    buttons={[
                        { text: cancelText, style: 'cancel', onPress: () => onConfirm(false) },
                        {
                            text: confirmText,
                            style: destructive ? 'destructive' : 'default',
                            onPress: () => onConfirm(true),
                        },
                    ]}
                />
            </BaseModal>
        );
    }
    const closing = (button: AlertButton): AlertButton => ({
        ...button,
        // Closes the dialog first: if the action shows the same dialog again, `Modal` would take it for a double tap.
        onPress: () => {
            onClose();
            // A button without an action, such as a plain cancel, just closes the dialog.
            button.onPress?.();
        },
    });
    // A tap beside the card does nothing, but Back and Escape still close an alert, without
    // running any button's action.
    return (
        <BaseModal closeOnBackdrop={false} onClose={onClose}>
            <DialogCard {...config} buttons={config.buttons.map(closing)} />
        </BaseModal>
    );
}
