/*
 * Opens the system's picker at full quality and without EXIF data, and turns the null of a
 * cancelled choice into an empty list.
 */
import { launchImageLibraryAsync } from 'expo-image-picker';
import type { ChoosePictures } from './pictureLibrary.types';

export const choosePictures: ChoosePictures = async (limit) => {
    const { assets } = await launchImageLibraryAsync({
        mediaTypes: ['images'],
        allowsMultipleSelection: true,
        selectionLimit: limit,
        quality: 1,
        exif: false,
    });
    return assets ?? [];
};
