/*
 * Shows list rows in groups, from a bare title to rows with icon, subtitle, detail, switch or
 * copying, followed by loading, disabled and destructive rows. The texts are chosen for their
 * length as much as for their meaning, to show how a row shares its width between title and
 * detail. The only state is that of the switch.
 */
import { useState } from 'react';
import { Switch } from '@/components/kit/buttons/Switch';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemListStatic } from '@/components/kit/list/ItemList';

/**
 * Does nothing, but a row that is given a handler can show how it looks when it can be pressed.
 * Rows without onPress stand beside them for comparison.
 */
const press = () => {};

export function RowsSection() {
    // The setter is passed straight to the switch, so the state takes the value that the switch
    // reports.
    const [isOn, setOn] = useState(true);
    // The last group has neither title nor footer. Its subtitle is in braces so that each \n
    // becomes a real line break, giving three lines.
    return (
        <ItemListStatic>
            <ItemGroup title="Account" footer="A footer explains what the rows above do.">
                <Item title="Only a title" />
                <Item title="Opens a screen" onPress={press} icon={<Icon name="person-outline" size={24} />} />
                <Item
                    title="With a subtitle"
                    subtitle="Which is long enough to need a second line and, on a narrow phone, is cut at its end"
                    detail="Detail"
                    onPress={press}
                    icon={<Icon name="notifications-outline" size={24} />}
                />
                <Item
                    title="With a switch"
                    subtitle="Keep working in the background"
                    icon={<Icon name="flash-outline" size={24} />}
                    rightElement={<Switch aria-label="With a switch" value={isOn} onValueChange={setOn} />}
                />
                <Item title="Hold to copy" detail="k3z-01" copy />
                <Item title="Host" detail="adas-laptop.office.example" />
                <Item title="A long detail" detail="https://relay.of-a-large-company.example:8443" onPress={press} />
            </ItemGroup>
            <ItemGroup title="States">
                <Item title="Loading" loading onPress={press} />
                <Item title="Disabled" subtitle="Cannot be pressed" disabled onPress={press} />
                <Item title="Log out" destructive showChevron={false} onPress={press} />
            </ItemGroup>
            <ItemGroup>
                <Item title="A group without a title" subtitle={'Lines of their own\nare\nall shown'} />
            </ItemGroup>
        </ItemListStatic>
    );
}
