import { StyleSheet, type TextProps, type TextStyle, type ViewProps } from 'react-native';

// In a browser `Text` and `View` each run a dozen hooks and compute their classes anew, and a diff has several in each
// row. The components of this file accept only `selectable`, `role`, `aria-hidden`, and a style made by
// `StyleSheet.create`.

/** In a browser `StyleSheet` is also a function, which returns the classes of styles. */
const resolve = StyleSheet as unknown as (styles: TextProps['style']) => [className: string];

function createNamer(...base: TextStyle[]): (style: TextProps['style']) => string | undefined {
    const names = new WeakMap<object, string>();
    return (style) => {
        if (!style) return undefined;
        if (!names.has(style)) names.set(style, resolve([...base, style])[0]);
        return names.get(style)!;
    };
}

const styles = StyleSheet.create({
    line: { boxSizing: 'border-box', whiteSpace: 'pre-wrap', wordWrap: 'break-word' } as TextStyle,
    selectable: { userSelect: 'text' },
    fixed: { userSelect: 'none' },
    view: { display: 'flex', flexShrink: 0, minWidth: 0, boxSizing: 'border-box' } as TextStyle,
});
const classOfView = createNamer(styles.view);
const classOfPiece = createNamer();
const classOfSelectable = createNamer(styles.line, styles.selectable);
const classOfFixed = createNamer(styles.line, styles.fixed);

export function LineText({ style, selectable, role, 'aria-hidden': isHidden, children }: TextProps) {
    const className = (selectable ? classOfSelectable : classOfFixed)(style);
    return (
        <div className={className} role={role} aria-hidden={isHidden || undefined}>
            {children}
        </div>
    );
}

export function PieceText({ style, children }: TextProps) {
    return <span className={classOfPiece(style)}>{children}</span>;
}

export function LineView({ style, children }: ViewProps) {
    return <div className={classOfView(style as TextProps['style'])}>{children}</div>;
}
