// On the phone `styles.x` is a copy of the theme's values, and the React compiler keeps what was drawn with it. So before it
// runs, each component and hook gets the styles that it reads from a hook of ours: `styles.x` becomes `_styles.x`, after
// `const _styles = useThemedStyles(styles)`. A browser's styles are classes, and need none of this.
const HOOK = 'useThemedStyles';
const MODULE = '@/components/kit/theme/useThemedStyles';

/** Components and hooks are known by their names, as for the React compiler. */
const isDrawing = (name) => /^(use)?[A-Z]/.test(name ?? '');

function nameOf(fn) {
    if (fn.node.id) return fn.node.id.name;
    // `const Row = memo((props) => …)`
    const holder = fn.findParent((parent) => !parent.isCallExpression());
    return holder.isVariableDeclarator() ? holder.node.id.name : undefined;
}

/** The outermost component or hook whose body contains `path`. */
function findComponent(path) {
    let found;
    for (let inner = path; inner; inner = inner.parentPath) {
        if (inner.key === 'body' && inner.parentPath.isFunction() && isDrawing(nameOf(inner.parentPath))) {
            found = inner.parentPath;
        }
    }
    return found;
}

const isShared = (name) => /[a-z]Styles$/.test(name);

/**
 * Whether these styles follow the theme. Such styles are made by a function. If another file makes them, they are known
 * by their name.
 */
function isThemed({ path, identifier, referencePaths }) {
    if (path.isImportSpecifier()) {
        return isShared(path.node.imported.name) && !referencePaths.some(({ key }) => key === 'callee');
    }
    const { callee, arguments: given } = (path.isVariableDeclarator() && path.node.init) || {};
    const isSheet = callee?.object?.name === 'StyleSheet' && callee.property.name === 'create';
    if (!isSheet || given[0].type === 'ObjectExpression') return false;
    if (path.parentPath.parentPath.isExportDeclaration() && !isShared(identifier.name)) {
        throw path.buildCodeFrameError('The name of themed styles for other files ends in "Styles"');
    }
    return true;
}

module.exports = function themedStyles({ types: t, caller }) {
    if (caller((by) => by?.platform) !== 'android') return { visitor: {} };

    /** Lets the components that read these styles read them through the hook. Returns whether there are any. */
    function follow(binding) {
        const { name } = binding.identifier;
        const own = binding.path.scope.generateUid(name);
        const components = new Set();
        for (const path of binding.referencePaths) {
            // An export or a type does not read the styles.
            if (!path.isIdentifier() || path.parentPath.isTSTypeQuery()) continue;
            const component = findComponent(path);
            // Outside of components and hooks the styles would be read only once, and keep the colours of that moment.
            if (!component) {
                throw path.buildCodeFrameError(`Only the body of a component or a hook may read "${name}"`);
            }
            if (path.parent.property?.name === 'useVariants') {
                throw path.buildCodeFrameError(
                    'Variants know only the styles themselves: choose between two styles instead',
                );
            }
            components.add(component);
            path.replaceWith(t.identifier(own));
        }
        for (const component of components) {
            component.ensureBlock();
            const read = t.callExpression(t.identifier(HOOK), [t.identifier(name)]);
            const declared = t.variableDeclaration('const', [t.variableDeclarator(t.identifier(own), read)]);
            component.get('body').unshiftContainer('body', declared);
        }
        return components.size > 0;
    }

    return {
        visitor: {
            Program(program, { filename }) {
                if (filename.includes('node_modules')) return;
                const themed = Object.values(program.scope.bindings).filter(isThemed);
                if (!themed.map(follow).includes(true)) return;
                const specifier = t.importSpecifier(t.identifier(HOOK), t.identifier(HOOK));
                program.unshiftContainer('body', t.importDeclaration([specifier], t.stringLiteral(MODULE)));
                // Later plugins ask the scope which names are used.
                program.scope.crawl();
            },
        },
    };
};
