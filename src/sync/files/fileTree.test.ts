/*
 * Checks the file tree through the rows it would show, built from plain paths.
 */
import { expect, it } from 'vitest';
import type { ProjectFile } from '../records';
import { buildTree, type FileTreeNode, filterTree, treeRows } from './fileTree';
import { projectFileAt } from './projectFiles';

const treeOf = (...paths: string[]) => buildTree(paths.map(projectFileAt));
/**
 * Draws one `>` per level, so a row's depth can be read from its text.
 */
const drawn = (nodes: FileTreeNode<ProjectFile>[], ...collapsed: string[]) =>
    treeRows(nodes, new Set(collapsed)).map(({ node, depth }) => '>'.repeat(depth) + node.name);

// In the last case the second `a` is skipped, and the folder comes before the file.
it.each([
    ['one common folder disappears', ['src/app/b', 'src/app/a'], ['a', 'b']],
    ['a chain is one row', ['README.md', 'lib/x/y/z.txt'], ['lib / x / y', '>z.txt', 'README.md']],
    ['folders sort by their first name', ['a b/2', 'a/z/1'], ['a / z', '>1', 'a b', '>2']],
    ['a path shows once, also beside a folder of its name', ['a', 'a\\b', 'a'], ['a', '>b', 'a']],
])('%s', (_, paths, rows) => expect(drawn(treeOf(...paths))).toEqual(rows));

it('filters by the whole path as typed, and keeps folded what is folded', () => {
    const tree = treeOf('src/app/main.txt', 'src/lib/a b.txt', 'top.txt');
    // `src` has one child left but is not joined with it, because joining happens only when the
    // tree is built.
    expect(drawn(filterTree(tree, 'APP'))).toEqual(['src', '>app', '>>main.txt']);
    // The blank counts, so `src/app` does not match.
    expect(drawn(filterTree(tree, 'a '))).toEqual(['src', '>lib', '>>a b.txt']);
    expect(drawn(filterTree(tree, 'src'), 'src/app')).toEqual(['src', '>app', '>lib', '>>a b.txt']);
});
