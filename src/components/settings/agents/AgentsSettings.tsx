/*
 * Draws the agent settings: the person's computers, a row that clears every override, and a group
 * of default fields for each harness that can still be started. The fields are derived from the
 * stored overrides on each render, and a choice is written back to that setting, which redraws
 * them. Which field is unfolded is kept here and not in the rows, so that opening one closes the
 * other.
 */
import { useRouter } from 'expo-router';
import { useState } from 'react';
import { StyleSheet } from 'react-native-unistyles';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { getHarnessName } from '@/constants/harnesses';
import { useMachineChoices } from '@/hooks/machine/useMachineChoices';
import { type AgentDefaultField, type AgentKey, setAgentDefaultOverride } from '@/sync/agents/agentDefaults';
import { useIsLineDown, useSettingMutable } from '@/sync/storage/hooks/accountHooks';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { storage } from '@/sync/storage/storage';
import { t } from '@/text/t';
import { LoadingComputers } from '../LoadingComputers';
import { RowIcon } from '../RowIcon';
import { computerRows } from './computerRows';
import { defaultFields, STARTABLE_AGENTS } from './defaultFields';
import { FieldRows } from './FieldRows';

/** The person's computers, and what new sessions of each harness start with. */
export function AgentsSettings() {
    const [overrides, setOverrides] = useSettingMutable('agentDefaultOverrides');
    // The id of the unfolded field, such as "claude modelMode", or null when all are folded. One
    // value serves every harness.
    const [open, setOpen] = useState<string | null>(null);
    // Changes one field of one harness and stores the resulting overrides as a whole. A null key
    // brings back the app's own default.
    const choose = (agent: AgentKey, field: AgentDefaultField, key: string | null) => {
        // Starts from the stored overrides, not the drawn ones: another device may have changed some while a model's
        // name was being typed here.
        setOverrides(setAgentDefaultOverride(storage.getState().settings.agentDefaultOverrides, agent, field, key));
    };
    // The row for clearing looks at the stored overrides, not at the drawn fields. It can be
    // enabled while every visible field shows its default, if something is stored for a field or
    // harness that is not drawn, and it clears that too.
    return (
        <ItemList>
            <ComputersGroup />
            <ItemGroup title={t('settingsAgents.defaults')}>
                <Item
                    title={t('settingsAgents.clearOverrides')}
                    subtitle={t('settingsAgents.clearOverridesSubtitle')}
                    icon={<RowIcon name="refresh-outline" />}
                    disabled={Object.keys(overrides).length === 0}
                    showChevron={false}
                    onPress={() => setOverrides({})}
                />
            </ItemGroup>
            {STARTABLE_AGENTS.map((agent) => (
                <ItemGroup key={agent} title={getHarnessName(agent)}>
                    {defaultFields(overrides, agent).map((field) => {
                        // The harness is part of the id because the field names repeat in each
                        // group; with the name alone, the same field would unfold under every
                        // harness.
                        const id = `${agent} ${field.field}`;
                        return (
                            <FieldRows
                                key={id}
                                field={field}
                                isOpen={id === open}
                                onToggle={() => setOpen(id === open ? null : id)}
                                onChoose={(key) => choose(agent, field.field, key)}
                            />
                        );
                    })}
                </ItemGroup>
            ))}
        </ItemList>
    );
}

/**
 * Lists the computers, each opening its machine page. It is a component of its own, so a change in
 * the machines redraws this group without the default fields.
 */
function ComputersGroup() {
    const router = useRouter();
    // The state of the line goes in because it changes the rows: without a connection each one
    // counts as not online and is drawn dimmed.
    const rows = computerRows(useMachineChoices(), useIsLineDown());
    // Tells an empty list that is still to be loaded from one that is really empty.
    const isLoaded = useStorage((state) => state.machinesLoaded);
    // At most one of the three parts shows. Rows that are already known are drawn even before
    // loading has finished. The row's id serves as the key, while a press opens machineId, which
    // can be another one: a computer with two machines opens the one that is online.
    return (
        <ItemGroup title={t('settingsAgents.machines')}>
            {rows.length === 0 && !isLoaded ? <LoadingComputers /> : null}
            {rows.length === 0 && isLoaded ? (
                <Item
                    disabled
                    title={t('settingsAgents.noConnectedMachines')}
                    subtitle={t('settingsAgents.noConnectedMachinesSubtitle')}
                    icon={<RowIcon name="desktop-outline" tone="off" />}
                />
            ) : null}
            {rows.map(({ id, name, subtitle, online, machineId }) => (
                <Item
                    key={id}
                    title={name}
                    titleLines={2}
                    subtitle={subtitle}
                    icon={<RowIcon name="desktop-outline" tone={online ? 'on' : 'off'} />}
                    style={!online && styles.offline}
                    onPress={() => router.navigate({ pathname: '/machine/[id]', params: { id: machineId } })}
                />
            ))}
        </ItemGroup>
    );
}

/**
 * Dims the row but leaves it pressable, so the page of an offline machine can still be opened.
 */
const styles = StyleSheet.create({ offline: { opacity: 0.5 } });
