export interface OptionGroup {
    key: string;
    /** Stands before each of the group's options. Empty for a single action. */
    label: string;
    /** The heading of a menu that has room for one. A drop-down menu has none. */
    title?: string;
    options: { key: string; label: string; disabled?: boolean }[];
    /** The option that is marked, if any is. */
    selectedKey?: string | null;
    onSelect: (key: string) => void;
}

/** One item for each option: "Grouping: ✓ By project". */
export function optionMenuItems(groups: OptionGroup[], isFlat: boolean) {
    return groups.flatMap((group) =>
        group.options.map((option) => ({
            key: `${group.key}:${option.key}`,
            text: [
                !isFlat && group.label ? `${group.label}: ` : '',
                option.key === group.selectedKey ? '✓ ' : '',
                option.label,
            ].join(''),
            isDisabled: option.disabled ?? false,
            choose: () => group.onSelect(option.key),
        })),
    );
}
