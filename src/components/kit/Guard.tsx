import { Component, type ReactNode } from 'react';

interface Props {
    children: ReactNode;
    /** What to draw in place of children that threw while rendering. By default nothing. */
    fallback?: (error: unknown, retry: () => void) => ReactNode;
    onFailure?: () => void;
    /**
     * When this value changes after a failure, the children are tried again. For list rows: the list may reuse the
     * failed row's view for another row.
     */
    resetKey?: unknown;
}

interface State {
    failure: { error: unknown } | null;
    resetKey?: unknown;
}

/** An error boundary: children that throw while rendering do not take the rest of the screen with them. */
export class Guard extends Component<Props, State> {
    override state: State = { failure: null, resetKey: this.props.resetKey };

    static getDerivedStateFromError(error: unknown): State {
        return { failure: { error } };
    }

    static getDerivedStateFromProps({ resetKey }: Props, state: State): State | null {
        return Object.is(resetKey, state.resetKey) ? null : { failure: null, resetKey };
    }

    override componentDidCatch(): void {
        this.props.onFailure?.();
    }

    override render() {
        const { failure } = this.state;
        if (!failure) return this.props.children;
        return this.props.fallback?.(failure.error, () => this.setState({ failure: null }));
    }
}
