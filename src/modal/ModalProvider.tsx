import { createContext, type ReactNode, use, useLayoutEffect, useSyncExternalStore } from 'react';
import { Guard } from '@/components/kit/Guard';
import { BlurStage } from '@/components/kit/glass/Blur';
import { t } from '@/text/t';
import { AlertDialog } from './AlertDialog';
import { BaseModal } from './BaseModal';
import { Modal } from './Modal';
import type { ModalConfig } from './modalTypes';
import { PromptDialog } from './PromptDialog';
import { tellFailure } from './tellFailure';

const ModalContext = createContext<{ dismissTopModal(): boolean } | null>(null);
const context = { dismissTopModal: () => Modal.dismissTop() };

/** Stands once around all screens, and draws the newest dialog above them. */
export function ModalProvider({ children }: { children: ReactNode }) {
    const stack = useSyncExternalStore(Modal.subscribe, Modal.getStack, Modal.getStack);
    // A layout effect runs before the effects of the screens, and these may already want to show a dialog.
    useLayoutEffect(() => Modal.mount(), []);
    const top = stack.at(-1);
    return (
        <ModalContext value={context}>
            {/* The key gives each dialog a state of its own. One that is uncovered again starts anew. */}
            <BlurStage over={top ? <GuardedDialog key={top.id} config={top} /> : null}>{children}</BlurStage>
        </ModalContext>
    );
}

/** A dialog that cannot be drawn counts as declined, and the screens under it go on. */
function GuardedDialog({ config }: { config: ModalConfig }) {
    const giveUp = () => {
        Modal.hide(config.id);
        tellFailure(t('errors.unknownError'));
    };
    return (
        <Guard onFailure={giveUp}>
            <Dialog config={config} />
        </Guard>
    );
}

function Dialog({ config }: { config: ModalConfig }) {
    const close = () => Modal.hide(config.id);
    const answer = (value: boolean | string | null) => Modal.answer(config.id, value);
    switch (config.type) {
        case 'alert':
        case 'confirm':
            return <AlertDialog config={config} onClose={close} onConfirm={answer} />;
        case 'prompt':
            return <PromptDialog config={config} onConfirm={answer} />;
        case 'custom':
            return (
                <BaseModal onClose={close}>
                    <config.component {...config.props} onClose={close} />
                </BaseModal>
            );
    }
}

/** For what closes whatever is on top, such as a Back key: an open question counts as declined. */
export function useModal() {
    const modal = use(ModalContext);
    if (!modal) throw new Error('useModal must be used within a ModalProvider');
    return modal;
}
