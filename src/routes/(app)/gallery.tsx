import { Redirect, useLocalSearchParams } from 'expo-router';
import { Gallery } from '@/components/gallery/Gallery';
import { developerScreens } from '@/constants/developerScreens';

/** "/gallery" shows every part of the kit, "/gallery?section=Type" one section of them. */
export default function GalleryRoute() {
    const { section } = useLocalSearchParams<{ section?: string }>();
    return developerScreens ? <Gallery only={section} /> : <Redirect href="/" />;
}
