import { Component, type ReactNode } from 'react';
import type { Message } from '@/sync/transcript/messageTypes';
import { t } from '@/text/t';
import { Notice } from './Notice';

interface Props {
    message: Message;
    children: ReactNode;
}

interface State {
    message: Message | null;
    hasFailed: boolean;
}

/** A message that cannot be drawn costs only its own row, and only until the row is given something else. */
export class MessageGuard extends Component<Props, State> {
    override state: State = { message: null, hasFailed: false };

    static getDerivedStateFromProps({ message }: Props, state: State): State | null {
        return message === state.message ? null : { message, hasFailed: false };
    }

    static getDerivedStateFromError(): Partial<State> {
        return { hasFailed: true };
    }

    override render() {
        return this.state.hasFailed ? <Notice text={t('message.cannotShow')} /> : this.props.children;
    }
}
