import FontAwesome from '@expo/vector-icons/FontAwesome';
import Ionicons from '@expo/vector-icons/Ionicons';
import Octicons from '@expo/vector-icons/Octicons';
import { BricolageGrotesque_700Bold } from '@expo-google-fonts/bricolage-grotesque/700Bold';
import { IBMPlexMono_400Regular } from '@expo-google-fonts/ibm-plex-mono/400Regular';
import { IBMPlexMono_400Regular_Italic } from '@expo-google-fonts/ibm-plex-mono/400Regular_Italic';
import { IBMPlexMono_600SemiBold } from '@expo-google-fonts/ibm-plex-mono/600SemiBold';
import { IBMPlexSans_400Regular } from '@expo-google-fonts/ibm-plex-sans/400Regular';
import { IBMPlexSans_400Regular_Italic } from '@expo-google-fonts/ibm-plex-sans/400Regular_Italic';
import { IBMPlexSans_600SemiBold } from '@expo-google-fonts/ibm-plex-sans/600SemiBold';
import { SpaceMono_400Regular } from '@expo-google-fonts/space-mono/400Regular';
import { FontFamilies } from '@/constants/Typography';
import { registerFonts } from '@/platform/screen/fontLoader';

const { default: sans, mono, logo, legacy } = FontFamilies;

const letters = {
    [sans.regular]: IBMPlexSans_400Regular,
    [sans.italic]: IBMPlexSans_400Regular_Italic,
    [sans.semiBold]: IBMPlexSans_600SemiBold,
    [mono.regular]: IBMPlexMono_400Regular,
    [mono.italic]: IBMPlexMono_400Regular_Italic,
    [mono.semiBold]: IBMPlexMono_600SemiBold,
    [logo.bold]: BricolageGrotesque_700Bold,
    [legacy.spaceMono]: SpaceMono_400Regular,
};

/** Loaded with the letters, so that no icon appears later than the text beside it. */
const icons = { ...FontAwesome.font, ...Ionicons.font, ...Octicons.font };

let loading: Promise<void> | undefined;

/** Registers the fonts once. A text that is drawn before this has ended keeps the system's typeface for good. */
export function loadFonts(): Promise<void> {
    loading ??= registerFonts(letters, icons);
    return loading;
}
