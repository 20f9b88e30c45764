/*
 * Puts the home page on the stack's initial route.
 */
import { HomePage } from '@/components/home/HomePage';

export default function Home() {
    return <HomePage />;
}
