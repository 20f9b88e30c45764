/*
 * Reads the app's and the phone's details once, when the module loads. Where the native side gives
 * null, a build constant, `Android` or an empty text takes its place.
 */
import * as Application from 'expo-application';
import * as Device from 'expo-device';
import { build } from '@/constants/build';
import type { AppIdentity } from './appIdentity.types';

export const appIdentity: AppIdentity = {
    version: Application.nativeApplicationVersion ?? build.version,
    build: Application.nativeBuildVersion ?? '',
    applicationId: Application.applicationId ?? build.androidPackage,
    deviceModel: Device.modelName ?? '',
    deviceName: Device.deviceName ?? '',
    osName: Device.osName ?? 'Android',
    osVersion: Device.osVersion ?? '',
    isPhysicalDevice: Device.isDevice,
};
