import { useLocalSearchParams } from 'expo-router';
import { Terminal } from '@/components/onboarding/pairingLink/Terminal';

/** The link is "terminal?<public key>", so the router takes the key for a parameter's name. */
export default function TerminalScreen() {
    const [publicKey] = Object.keys(useLocalSearchParams());
    return <Terminal publicKey={publicKey} />;
}
