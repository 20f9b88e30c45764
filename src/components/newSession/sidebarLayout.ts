import { sidebarWidth } from '@/utils/sidebarWidth';

interface SidebarSurroundings {
    platform: string;
    isMac: boolean;
    fileDiffsSidebarEnabled: boolean;
    zenMode: boolean;
    windowWidth: number;
}

/** Whether a desktop has room for the settings beside the form. Never so on Android. */
export function getNewSessionSidebarLayout(around: SidebarSurroundings) {
    const { platform, isMac, fileDiffsSidebarEnabled, zenMode, windowWidth } = around;
    const canShowSidebar = fileDiffsSidebarEnabled && (isMac || platform === 'web') && windowWidth >= 1100;
    return { canShowSidebar, showSidebar: canShowSidebar && !zenMode, sidebarWidth: sidebarWidth(windowWidth) };
}
