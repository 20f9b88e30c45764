/*
 * Runs the Babel plugin on short pieces of source and compares the code that comes out. For the
 * phone, themed styles must be read through the hook; for the browser the same pieces must stay as
 * they are. Code that the plugin cannot follow must throw.
 */
import { transformSync } from '@babel/core';
import { expect, test } from 'vitest';

/**
 * Each run of white space shrinks to one blank, so that expectations fit on one line. The plugin
 * takes the platform from `caller` and would skip a file name with `node_modules` in it.
 */
const follow = (code, platform = 'android') =>
    transformSync(code, {
        configFile: false,
        filename: 'src/components/Part.tsx',
        caller: { name: 'test', platform },
        parserOpts: { plugins: ['jsx', 'typescript'] },
        plugins: ['./scripts/themedStyles.cjs'],
    }).code.replace(/\s+/g, ' ');

const SHEET = 'const styles = StyleSheet.create(theme => ({ row: { color: theme.text } }));';
const OWN = 'const _styles = useThemedStyles(styles);';

test.each([
    ['function Row() { return styles.row; }', `function Row() { ${OWN} return _styles.row; }`],
    ['const Row = memo(() => styles.row);', `const Row = memo(() => { ${OWN} return _styles.row; });`],
    [
        'const Row = forwardRef(function (props, ref) { if (!ref) return; return list.map(at => styles[at]); });',
        `const Row = forwardRef(function (props, ref) { ${OWN} if (!ref) return; return list.map(at => _styles[at]); });`,
    ],
    ['function useRow() { return { styles }; }', `function useRow() { ${OWN} return { styles: _styles }; }`],
    ['type Name = keyof typeof styles;', 'type Name = keyof typeof styles;'],
])('%s', (code, followed) => {
    const given = `${code} ${SHEET}`;
    expect(follow(given)).toContain(followed);
    expect(follow(given, 'web')).toBe(given);
});

test('styles of other files are known by their names, and those without a theme stay as they are', () => {
    expect(follow("import { barStyles as styles } from './bar'; const Bar = () => styles.row;")).toContain(OWN);
    // `mendStyles` is named like themed styles but is called, so it is taken for a function. A
    // sheet made from a plain object does not follow the theme.
    const plain =
        "import { mendStyles } from './mend'; mendStyles(); const Row = () => styles.row; const styles = StyleSheet.create({});";
    expect(follow(plain)).toBe(plain);
});

// The default value of a parameter stands outside the function's body, where the result of the
// hook cannot be read.
test.each([
    [`${SHEET} function drawRow() { return styles.row; }`, 'may read "styles"'],
    [`${SHEET} const row = styles.row;`, 'may read "styles"'],
    [`${SHEET} function Row({ style = styles.row }) { return style; }`, 'may read "styles"'],
    [`${SHEET} class Row extends Component { render() { return styles.row; } }`, 'may read "styles"'],
    [`${SHEET} function Row() { styles.useVariants({ size: 'small' }); }`, 'Variants'],
    [`export ${SHEET}`, 'ends in "Styles"'],
])('what the phone would draw wrongly does not build: %s', (code, reason) => {
    expect(() => follow(code)).toThrow(reason);
});
