import {
    type ReactNode,
    type Ref,
    type RefObject,
    startTransition,
    useImperativeHandle,
    useRef,
    useState,
} from 'react';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import type { KeyPress } from '@/components/kit/textField/textFieldKeys';
import { isSecondEscape } from '@/platform/input/backButton';
import type { AgentInputProps } from '../agentInputProps';
import type { ShakerHandle } from '../popups/Shaker';
import { PhoneActionRow } from './PhoneActionRow';
import { useComposerActions } from './useComposerActions';
import { WideActionRow } from './WideActionRow';

/** What the field tells the buttons. */
export interface ActionRowHandle {
    textChanged(text: string): void;
    /** Returns whether a button handled the key. */
    keyPressed(press: KeyPress): boolean;
}

interface Props {
    ref: Ref<ActionRowHandle>;
    host: AgentInputProps;
    field: RefObject<MultiTextInputHandle | null>;
    panelShaker: RefObject<ShakerHandle | null>;
    isPhone: boolean;
    /** The controls of the modes. */
    children: ReactNode;
}

/**
 * The buttons under the field. Whether the field holds a text is state of this row alone, so that the first letter does
 * not render the rest of the composer.
 */
export function ActionRow({ ref, host, field, panelShaker, isPhone, children }: Props) {
    const [hasText, setHasText] = useState(host.initialValue.trim() !== '');
    const toldHasText = useRef(hasText);
    const { actions, stopShaker } = useComposerActions(host, { field, panelShaker, hasText, isPhone });

    useImperativeHandle(ref, () => ({
        textChanged: (text) => {
            const hasTextNow = text.trim() !== '';
            if (hasTextNow === toldHasText.current) return;
            toldHasText.current = hasTextNow;
            if (hasTextNow) host.onContent?.();
            startTransition(() => setHasText(hasTextNow));
        },
        keyPressed: ({ key, isHeld }) => {
            // A key that is held down, or comes so soon after one that closed a menu, was meant for something else.
            const isMeant = key === 'Escape' && !isHeld && !isSecondEscape();
            const stops = isMeant && !!host.showAbortButton && !!host.onAbort && !actions.isStopping;
            if (stops) actions.stop();
            return stops;
        },
    }));

    const Row = isPhone ? PhoneActionRow : WideActionRow;
    return (
        <Row host={host} actions={actions} stopShaker={stopShaker}>
            {children}
        </Row>
    );
}
