export { loadAsync as registerFonts } from 'expo-font';
