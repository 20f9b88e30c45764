import { Redirect } from 'expo-router';

/** An address that the app does not know, such as one of a later version, leads home. */
export default function NotFound() {
    return <Redirect href="/" />;
}
