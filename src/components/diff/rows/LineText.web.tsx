import type { ReactNode } from 'react';
import { StyleSheet, type TextStyle } from 'react-native';

// A browser's `Text` sets up a dozen hooks and works out its classes anew, and a diff has several in each row.

interface PieceProps {
    /** One made by `StyleSheet.create`. */
    style?: TextStyle;
    children: ReactNode;
}

interface LineProps extends PieceProps {
    selectable: boolean;
    role?: string;
    'aria-hidden'?: boolean;
}

/** In a browser it can be called, and answers with the classes of styles. */
const resolve = StyleSheet as unknown as (styles: TextStyle[]) => [className: string];

const NO_STYLE: TextStyle = {};

function createNamer(...base: TextStyle[]): (style?: TextStyle) => string {
    const names = new WeakMap<TextStyle, string>();
    return (style = NO_STYLE) => {
        if (!names.has(style)) names.set(style, resolve([...base, style])[0]);
        return names.get(style)!;
    };
}

const styles = StyleSheet.create({
    line: { boxSizing: 'border-box', whiteSpace: 'pre-wrap', wordWrap: 'break-word' } as TextStyle,
    selectable: { userSelect: 'text' },
    fixed: { userSelect: 'none' },
});
const classOfPiece = createNamer();
const classOfSelectable = createNamer(styles.line, styles.selectable);
const classOfFixed = createNamer(styles.line, styles.fixed);

export function LineText({ style, selectable, role, 'aria-hidden': isHidden, children }: LineProps) {
    const className = (selectable ? classOfSelectable : classOfFixed)(style);
    return (
        <div className={className} role={role} aria-hidden={isHidden || undefined}>
            {children}
        </div>
    );
}

export function PieceText({ style, children }: PieceProps) {
    return <span className={classOfPiece(style)}>{children}</span>;
}
