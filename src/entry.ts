// The styles are configured before the router loads any screen.
import '@/components/kit/theme/styleSetup';
import 'expo-router/entry';
