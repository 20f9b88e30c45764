/*
 * Draws a caller's component as a dialog, in the shared `BaseModal` or in a window that the
 * component brings along as `DialogWindow`. With its own window, a close from the content first
 * turns `visible` off and calls `onClose` only after `EXIT_MS`.
 */
import { type ComponentType, type ReactNode, useState } from 'react';
import { BaseModal } from './BaseModal';
import type { CustomEntry } from './modalTypes';

/** How long a component with a window of its own has for going away. */
const EXIT_MS = 200;

export function CustomDialog({ config, onClose }: { config: CustomEntry; onClose: () => void }) {
    const { component: Content, props } = config;
    if (Content.DialogWindow) {
        return <OwnWindow Window={Content.DialogWindow} Content={Content} props={props} onClose={onClose} />;
    }
    return (
        <BaseModal onClose={onClose}>
            <Content {...props} onClose={onClose} />
        </BaseModal>
    );
}

interface OwnWindowProps {
    Window: ComponentType<{ visible: boolean; onClose: () => void; children: ReactNode }>;
    Content: CustomEntry['component'];
    props: CustomEntry['props'];
    onClose: () => void;
}

function OwnWindow({ Window, Content, props, onClose }: OwnWindowProps) {
    const [isClosing, setClosing] = useState(false);
    const close = () => {
        setClosing(true);
        setTimeout(onClose, EXIT_MS);
    };
    // The two closes differ: the window's own `onClose` reports at once, while the content's
    // `close` leaves the window mounted for 200 ms more.
    return (
        <Window visible={!isClosing} onClose={onClose}>
            <Content {...props} onClose={close} />
        </Window>
    );
}
