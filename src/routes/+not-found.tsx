import { Redirect } from 'expo-router';

/** An address that the app does not know, such as one from a later version, leads to the home screen. */
export default function NotFound() {
    return <Redirect href="/" />;
}
