const { getDefaultConfig } = require('expo/metro-config');
const { withSyntaxProgram } = require('./scripts/syntaxProgram.cjs');

module.exports = withSyntaxProgram(getDefaultConfig(__dirname));
