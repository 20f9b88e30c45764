/*
 * Checks how patch lines are classified, and how long lines are cut before drawing and colouring.
 */
import { expect, it } from 'vitest';
import { splitLines } from '@/diff/hunks/splitLines';
import { drawnLine, patchLineKinds, planSections } from './fileLines';

// The hunk header promises two lines a side, so '--- note' counts as removed '-- note'.
it('a removed SQL comment is a removed line, not the name of a file', () => {
    const patch = splitLines('--- a/x.sql\n+++ b/x.sql\n@@ -1,2 +1,2 @@\n--- note\n+++ i\n same\n');
    expect(patchLineKinds(patch)).toEqual(['fileName', 'fileName', 'hunk', 'removed', 'added', 'context']);
});

// 1,999 letters and the ellipsis make 2,000.
it('a minified line is cut, and does not cost its neighbours their colours', () => {
    const lines = ['x'.repeat(1_000_000), '\tlet a;\r'];
    expect(lines.map((line) => drawnLine(line))).toEqual([`${'x'.repeat(1_999)}…`, '    let a;']);
    expect(planSections(lines, 'javascript')(0)?.input.lines[1]?.text).toBe('    let a;');
});
