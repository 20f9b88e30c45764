/**
 * Supplies fixed and generated content for showing diffs, long output and pictures: constants for
 * the small samples, functions for the large ones, so that these are built only when called. PATCH
 * packs many cases into one text: a rename with edits, a deletion, a binary file and a new file
 * without hunks. The removed line "--- keep the last month" looks like a file header, and only the
 * count in "@@ -1,2 +0,0 @@" shows that it belongs to the hunk. Backslashes are doubled because
 * this is a template literal: the text itself has \303, as git writes the bytes of a non-ASCII
 * path.
 */
export const PATCH = `diff --git a/src/auth/token.ts b/src/auth/refresh/session token.ts
similarity index 82%
rename from src/auth/token.ts
rename to src/auth/refresh/session token.ts
--- a/src/auth/token.ts
+++ b/src/auth/refresh/session token.ts
@@ -43,5 +43,6 @@ export class Session {
 \t/** One refresh at a time: the others wait for its answer, however long the line is. */
 \tasync refresh(): Promise<Token> {
-\t\tconst token = await request({ id: this.id, tries: 1 });
+\t\tconst token = await request({ id: this.id, tries: 3 });
+\t\tif (!token) throw new Error('令牌已过期，请重新登录之后再试一次，或者联系这台电脑的管理员。');
 
 \t\treturn token;
@@ -90,2 +91,2 @@ function describe(session: Session) {
 }
-export default Session
\\ No newline at end of file
+export { Session };
diff --git a/db/migrations/2026/december/after the holidays/cleanup.sql b/db/migrations/2026/december/after the holidays/cleanup.sql
deleted file mode 100644
--- a/db/migrations/2026/december/after the holidays/cleanup.sql
+++ /dev/null
@@ -1,2 +0,0 @@
--- keep the last month
-DELETE FROM events WHERE age > 30;
diff --git a/assets/logo.png b/assets/logo.png
Binary files a/assets/logo.png and b/assets/logo.png differ
diff --git "a/docs/gr\\303\\274\\303\\237e.md" "b/docs/gr\\303\\274\\303\\237e.md"
new file mode 100644
`;

/**
 * The comment line is the same in both texts, while the lines around it differ. The new text also
 * has a long string without a space to break at.
 */
export const TEXTS = {
    fileName: 'greet.py',
    oldText: `def greet(name):
    # Says hello, once.
    print("Hello, " + name)
    return None
`,
    newText: `def greet(name, times=1):
    # Says hello, once.
    for _ in range(times):
        print(f"Hello, {name}! It is good to see you again after all this time.")
    return "5f3c1e9a7b2d4c6e8f0a1b3c5d7e9f2a4b6c8d0e1f3a5b7c9d2e4f6a8b0c1d3e"
`,
};

/** 5,000 lines in hunks of 50. */
export function longPatch(lines = 5000): string {
    // Array.from cuts off a fraction: 120 lines give 2 hunks, so 100 lines, and fewer than 50 give
    // just the file header. The "@@" lines are not counted.
    const hunks = Array.from({ length: lines / 50 }, (_, hunk) => {
        const body = Array.from({ length: 10 }, (_, group) => {
            // Numbers the steps through all hunks: group 3 of hunk 2 is step 23.
            const id = hunk * 10 + group;
            return [
                ` export function step${id}(state: State): number {`,
                `-    const total = add(state.items, ${id});`,
                `+    const total = add(state.entries, ${id}, 'exact');`,
                '     return total; // in cents',
                ' }',
            ].join('\n');
        });
        // Each of the 10 groups has 3 unchanged lines, 1 removed and 1 added, so 50 lines of text
        // cover 40 old and 40 new ones. The header must change with the group. Hunks start 82
        // lines apart: at 43, 125, 207.
        return `@@ -${hunk * 82 + 43},40 +${hunk * 82 + 43},40 @@\n${body.join('\n')}\n`;
    });
    return `--- a/steps.ts\n+++ b/steps.ts\n${hunks.join('')}`;
}

/**
 * 7 characters repeated 30,000 times: 210,000 in one line without a break.
 */
export const minifiedLine = () => 'f(a,b);'.repeat(30_000);

export const longOutput = () => Array.from({ length: 5000 }, (_, index) => `✓ case ${index + 1} passed`).join('\n');

export const PICTURES = {
    before: 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAEAAAAAoCAMAAAB5EAzbAAAABlBMVEUoRoL18Mjsd/fJAAAASElEQVR42u3VsQ3AIBAEQbb/pp25AMYSMvrNmeyPtabL6w2f7xFlQplQJpQJhYIChcIAA3wCnL8FP2cfFJ80H1Wfdf9Yph/1ABI9Ai2tEEllAAAAAElFTkSuQmCC',
    after: 'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAEAAAAAoCAMAAAB5EAzbAAAABlBMVEV4vvD/viia7ImQAAAASElEQVR42u3VsQ3AIBAEQbb/pp25AMYSMvrNmeyPtabL6w2f7xFlQplQJpQJhYIChcIAA3wCnL8FP2cfFJ80H1Wfdf9Yph/1ABI9Ai2tEEllAAAAAElFTkSuQmCC',
};
