import { Component, type ReactNode } from 'react';

interface Props {
    children: ReactNode;
    /** What stands in their place when they cannot be drawn. Without it, nothing. */
    fallback?: (error: unknown, retry: () => void) => ReactNode;
    onFailure?: () => void;
    /** Another value gives the children another try: for a row whose view a list hands on. */
    resetKey?: unknown;
}

interface State {
    failure: { error: unknown } | null;
    resetKey?: unknown;
}

/** What cannot be drawn costs only itself. */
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
