export function getOSIcon(os: string | null | undefined) {
    const name = os?.toLowerCase() ?? '';
    // "darwin" contains "win", so it has to be checked first.
    if (name.includes('darwin') || name.includes('mac')) return 'laptop-outline';
    if (name.includes('win')) return 'desktop-outline';
    return name.includes('linux') ? 'terminal-outline' : 'hardware-chip-outline';
}
