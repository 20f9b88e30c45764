/*
 * Pins down how groups of options become one flat list of menu items: their order, their composite
 * keys, the texts with and without group names, and the way back from a chosen item to its group.
 */
import { expect, it, vi } from 'vitest';
import { optionMenuItems } from './optionMenuItems';

it('lists every option of every group in one column', () => {
    const onSelect = vi.fn();
    const groups = [
        {
            key: 'grouping',
            label: 'Grouping',
            selectedKey: 'project',
            options: [
                { key: 'project', label: 'By project' },
                { key: 'none', label: 'None', disabled: true },
            ],
            onSelect,
        },
        { key: 'more', label: '', options: [{ key: 'open', label: 'Appearance' }], onSelect },
    ];
    const items = optionMenuItems(groups, false);
    expect(items.map(({ key, text, isDisabled }) => [key, text, isDisabled])).toEqual([
        ['grouping:project', 'Grouping: ✓ By project', false],
        ['grouping:none', 'Grouping: None', true],
        ['more:open', 'Appearance', false],
    ]);
    expect(optionMenuItems(groups, true).map(({ text }) => text)).toEqual(['✓ By project', 'None', 'Appearance']);
    items[0]?.choose();
    // The item's key is `grouping:project`, but the group hears only its own part of it,
    // `project`.
    expect(onSelect).toHaveBeenCalledExactlyOnceWith('project');
});
