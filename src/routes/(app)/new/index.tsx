import { NewSession } from '@/components/newSession/NewSession';

export default function NewSessionScreen() {
    return <NewSession />;
}
