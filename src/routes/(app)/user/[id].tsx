/*
 * Takes the user's id from the address and shows that profile.
 */
import { useLocalSearchParams } from 'expo-router';
import { UserProfile } from '@/components/social/UserProfile';

export default function UserProfileScreen() {
    const { id } = useLocalSearchParams<{ id: string }>();
    return <UserProfile id={id} />;
}
