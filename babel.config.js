// Compiles through Expo's preset and two style plugins, with this configuration cached.
module.exports = (api) => {
    api.cache(true);
    return {
        presets: [['babel-preset-expo', { 'react-compiler': {} }]],
        plugins: ['./scripts/themedStyles.cjs', ['react-native-unistyles/plugin', { root: 'src' }]],
    };
};
