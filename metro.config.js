const { readFileSync } = require('node:fs');
const { getDefaultConfig } = require('expo/metro-config');
const { withSyntaxProgram } = require('./scripts/syntaxProgram.cjs');

const config = getDefaultConfig(__dirname);

// Metro knows by itself when `babel.config.js` has changed, but not what that loads.
config.cacheVersion = readFileSync(require.resolve('./scripts/themedStyles.cjs'), 'utf8');

// In a browser the list measures by a file of ours, or an inverted one goes blank.
config.resolver.resolveRequest = (context, name, platform) =>
    platform === 'web' && name.endsWith('/utils/measureLayout') && context.originModulePath.includes('flash-list')
        ? { type: 'sourceFile', filePath: require.resolve('./src/components/transcript/scroll/measureLayout.web.ts') }
        : context.resolveRequest(context, name, platform);

module.exports = withSyntaxProgram(config);
