/*
 * Works out, for one harness, which defaults of new sessions can be set and what each row says. It
 * joins the stored overrides with the app's own defaults and the tables of modes and models, and
 * returns plain data that FieldRows draws. Nothing is stored here.
 */
import { isRetiredHarness } from '@/constants/harnesses';
import {
    type AgentDefaultField,
    type AgentDefaultOverrides,
    type AgentKey,
    agentKeys,
    getAgentDefaultOverrideValue,
    getCodeAgentDefaults,
    resolveAgentDefaultConfig,
} from '@/sync/agents/agentDefaults';
import { findOptionByKey, getEffortLevelsForModel, includeConfiguredModel } from '@/sync/agents/modeOptions';
import { getHardcodedModelModes, getHardcodedPermissionModes } from '@/sync/agents/modeTables';
import { t } from '@/text/t';

export const STARTABLE_AGENTS = agentKeys.filter((agent) => !isRetiredHarness(agent));

interface Option {
    key: string;
    name: string;
    description?: string | null;
}

/** A setting with which new sessions of a harness start, and its options. */
export interface DefaultField {
    field: AgentDefaultField;
    title: string;
    detail: string;
    options: readonly Option[];
    /** The person's own choice. */
    override: string | undefined;
    codeDefaultName: string;
    /** Whether a value can be typed. */
    takesCustom: boolean;
}

/** A field with nothing to choose from is left out; what is stored for it stays. */
export function defaultFields(overrides: AgentDefaultOverrides, agent: AgentKey): DefaultField[] {
    // The model in force shapes two fields: it is added to the model list if missing, and it
    // decides which effort levels there are. Changing the model can therefore make the effort
    // field come or go.
    const { modelMode } = resolveAgentDefaultConfig(overrides, agent);
    const models = includeConfiguredModel(agent, getHardcodedModelModes(agent, t), modelMode);

    const describe = (field: AgentDefaultField, title: string, options: readonly Option[]): DefaultField => {
        // Falls back from the option's name to the bare key, so a stored value that has left the
        // tables stays visible, and to "none" where there is no key.
        const nameOf = (key: string | null) => findOptionByKey(options, key)?.name ?? (key || 'none');
        const override = getAgentDefaultOverrideValue(overrides, agent, field);
        const codeDefaultName = nameOf(getCodeAgentDefaults(agent)[field]);
        // For claude without a model override this gives "Default (Opus 5)"; with the unknown
        // override "gone" it gives "gone".
        const detail = override === undefined ? `Default (${codeDefaultName})` : nameOf(override);
        const takesCustom = agent === 'codex' && field === 'modelMode';
        return { field, title, detail, options, override, codeDefaultName, takesCustom };
    };
    // The order here is the order of the rows. The "default" entry is taken out of the models
    // before the count, so a harness offering nothing else gets no model field.
    return [
        describe('permissionMode', 'Permission', getHardcodedPermissionModes(agent, t)),
        describe(
            'modelMode',
            'Model',
            models.filter(({ key }) => key !== 'default'),
        ),
        describe('effortLevel', 'Effort', getEffortLevelsForModel(agent, modelMode)),
    ].filter(({ options }) => options.length > 0);
}
