/** Adds, changes, moves and deletes. */
export const PATCH = `*** Begin Patch
*** Add File: docs/hello.md
+# Hello
+
+A new page.
*** Update File: src/a.txt
@@ one
 one
-two
+2
 three
*** Update File: src/old.ts
*** Move to: src/new.ts
@@
-export const name = 'old';
+export const name = 'new';
*** Delete File: src/gone.ts
*** End Patch`;

/** The end marker is missing, so no change can be read from this patch. */
export const MALFORMED_PATCH = `*** Begin Patch
*** Update File: src/a.txt
-two
+2`;
