type MaybeName = string | null | undefined;

/** The first of the two names that is more than blanks. */
export function resolveStatusBarGitBranch(branch: MaybeName, fallback: MaybeName): string | null {
    return branch?.trim() || fallback?.trim() || null;
}
