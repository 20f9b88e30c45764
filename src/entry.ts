// The styles are configured before the router loads any screen.
import '@/components/kit/styleSetup';
import 'expo-router/entry';
