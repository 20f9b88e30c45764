// Schemas and styles are configured before the router loads any screen.
import '@/wire/schemaSetup';
import '@/components/kit/theme/styleSetup';
import 'expo-router/entry';
