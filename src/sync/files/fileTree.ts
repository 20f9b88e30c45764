/*
 * Turns a flat list of project files into a tree of folders and then into the rows to draw.
 * `buildTree` makes the folders, sorts them and joins chains of single folders; `filterTree` can
 * then narrow the tree, and `treeRows` flattens it, leaving out what lies in folded folders.
 * Folders are known by their `path` throughout, so folding still works on a filtered tree.
 */
import type { ProjectFile } from '../records';

interface FileTreeDirectory<File> {
    kind: 'dir';
    /** Joins several names by " / " if each of these folders holds nothing but the next one. */
    name: string;
    /**
     * For joined folders this is the path of the innermost one, such as `lib/x/y`. The set of
     * collapsed folders must hold this path.
     */
    path: string;
    children: FileTreeNode<File>[];
}

export type FileTreeNode<File> = FileTreeDirectory<File> | { kind: 'file'; name: string; path: string; file: File };

export interface FileTreeRow<File> {
    node: FileTreeNode<File>;
    depth: number;
}

const collator = new Intl.Collator();

/** If several records have the same path, the first one counts. */
export function buildTree<File extends ProjectFile>(files: readonly File[]): FileTreeNode<File>[] {
    const root: FileTreeDirectory<File> = { kind: 'dir', name: '', path: '', children: [] };
    // Keys are joined by `/`, so `a\b` and `a/c` share the folder `a`.
    const directories = new Map<string, FileTreeDirectory<File>>();
    const seen = new Set<string>();
    for (const file of files) {
        if (seen.has(file.fullPath)) continue;
        seen.add(file.fullPath);
        const segments = file.fullPath.split(/[/\\]/).filter((segment) => segment !== '');
        // A path of separators alone has no segments and keeps its full text as its name.
        const name = segments.pop() ?? file.fullPath;
        const walk = () =>
            segments.reduce((parent, segment) => {
                const path = parent === root ? segment : `${parent.path}/${segment}`;
                let child = directories.get(path);
                if (!child) {
                    child = { kind: 'dir', name: segment, path, children: [] };
                    directories.set(path, child);
                    parent.children.push(child);
                }
                return child;
            }, root);
        // Files of a known folder skip the walk. For a file at the top the key is empty, which no
        // folder has, so the walk over no segments returns the root.
        const directory = directories.get(segments.join('/')) ?? walk();
        directory.children.push({ kind: 'file', name, path: file.fullPath, file });
    }
    // Sorting must come first, so that folders are compared by their own names and not by joined
    // ones.
    sortTree(root);
    compressTree(root);
    return root.children;
}

/**
 * Sorts in place at each level, folders before files.
 */
export function sortTree<File>({ children }: FileTreeDirectory<File>): void {
    children.sort((a, b) => (a.kind === b.kind ? collator.compare(a.name, b.name) : a.kind === 'dir' ? -1 : 1));
    for (const child of children) if (child.kind === 'dir') sortTree(child);
}

/**
 * Works from the innermost folder outwards, so one step per folder is enough: in `a/b/c`, `b`
 * becomes `b / c` first, then `a` becomes `a / b / c`. The root has no name and takes over its
 * only folder's children, which is how a common top folder disappears.
 */
export function compressTree<File>(directory: FileTreeDirectory<File>): void {
    for (const child of directory.children) if (child.kind === 'dir') compressTree(child);
    const [only] = directory.children;
    if (directory.children.length !== 1 || only?.kind !== 'dir') return;
    directory.name = directory.name ? `${directory.name} / ${only.name}` : only.name;
    directory.path = only.path;
    directory.children = only.children;
}

/** The files whose whole path contains the query, in upper or lower case, and the folders above them. */
export function filterTree<File>(nodes: FileTreeNode<File>[], query: string): FileTreeNode<File>[] {
    if (query === '') return nodes;
    const wanted = query.toLowerCase();
    const kept: FileTreeNode<File>[] = [];
    for (const node of nodes) {
        if (node.kind === 'dir') {
            const children = filterTree(node.children, wanted);
            // A copy, so that the full tree stays intact for the next query.
            if (children.length > 0) kept.push({ ...node, children });
        } else if (node.path.toLowerCase().includes(wanted)) {
            kept.push(node);
        }
    }
    return kept;
}

/** The visible rows of a tree, from top to bottom. */
export function treeRows<File>(nodes: FileTreeNode<File>[], collapsed: ReadonlySet<string>): FileTreeRow<File>[] {
    const rows: FileTreeRow<File>[] = [];
    const add = (siblings: FileTreeNode<File>[], depth: number) => {
        for (const node of siblings) {
            rows.push({ node, depth });
            // A folded folder keeps its own row and hides only what is below it.
            if (node.kind === 'dir' && !collapsed.has(node.path)) add(node.children, depth + 1);
        }
    };
    add(nodes, 0);
    return rows;
}
