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
    const sidebarWidth = Math.min(360, Math.max(250, Math.floor(windowWidth * 0.3)));
    return { canShowSidebar, showSidebar: canShowSidebar && !zenMode, sidebarWidth };
}
