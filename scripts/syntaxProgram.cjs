// A background runtime on the phone cannot load modules, so the colouring job and its grammars reach it as one text.
const { existsSync, mkdirSync, readFileSync, writeFileSync } = require('node:fs');
const { dirname, join } = require('node:path');
const { transformSync } = require('@babel/core');
const { buildSync } = require('esbuild');

const root = dirname(__dirname);

/** The body of a function that returns the job. */
function buildSyntaxProgram() {
    const { outputFiles } = buildSync({
        absWorkingDir: root,
        entryPoints: ['src/diff/colouring/workerProgram.ts'],
        bundle: true,
        minify: true,
        format: 'iife',
        globalName: 'bundle',
        target: 'es2020',
        write: false,
    });
    // Code that the phone's engine evaluates gets no new `let` or `const` for each turn of a loop: closures would share
    // one.
    const { code } = transformSync(outputFiles[0].text, {
        configFile: false,
        babelrc: false,
        compact: true,
        sourceType: 'script',
        plugins: [require('@babel/plugin-transform-block-scoping')],
    });
    return `${code}\nreturn bundle.createDiffSyntax();`;
}

/** Adds the module "ombrix-syntax-program" to a Metro configuration. The module is built when Metro starts. */
function withSyntaxProgram(config) {
    const filePath = join(root, '.cache', 'syntaxProgram.json');
    const content = JSON.stringify({ program: buildSyntaxProgram() });
    // Writing the same content again would make a running Metro reload the app.
    if (!existsSync(filePath) || readFileSync(filePath, 'utf8') !== content) {
        mkdirSync(dirname(filePath), { recursive: true });
        writeFileSync(filePath, content);
    }
    const { resolveRequest } = config.resolver;
    config.resolver.resolveRequest = (context, name, platform) =>
        name === 'ombrix-syntax-program'
            ? { type: 'sourceFile', filePath }
            : (resolveRequest ?? context.resolveRequest)(context, name, platform);
    return config;
}

module.exports = { buildSyntaxProgram, withSyntaxProgram };
