/*
 * Gives the browser a fixed identity: an Android app from the build constants, on no physical
 * device.
 */
import { build } from '@/constants/build';
import type { AppIdentity } from './appIdentity.types';

export const appIdentity: AppIdentity = {
    version: build.version,
    build: '1',
    applicationId: build.androidPackage,
    deviceModel: 'Browser',
    deviceName: 'Browser',
    osName: 'Android',
    osVersion: '',
    isPhysicalDevice: false,
};
