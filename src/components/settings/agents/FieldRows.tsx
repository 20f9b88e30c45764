/*
 * Draws one default field as a drop-down: a row for the app's own default, a row for each option
 * and, where the field allows it, a row for typing a model. It stores nothing. A press hands a key
 * or null to onChoose, and the tick moves once the parent passes a field with the new override.
 */
import { StyleSheet } from 'react-native-unistyles';
import type { IconName } from '@/components/kit/Icon';
import { ChoiceItem } from '@/components/kit/list/ChoiceItem';
import { Modal } from '@/modal/Modal';
import type { AgentDefaultField } from '@/sync/agents/agentDefaults';
import { findOptionByKey } from '@/sync/agents/modeOptions';
import { t } from '@/text/t';
import { DropDown } from '../DropDown';
import { RowIcon } from '../RowIcon';
import type { DefaultField } from './defaultFields';

/**
 * The Record type demands an icon for each field, so a new one does not compile until it has an
 * entry here.
 */
const ICONS: Record<AgentDefaultField, IconName> = {
    permissionMode: 'shield-outline',
    modelMode: 'hardware-chip-outline',
    effortLevel: 'speedometer-outline',
};

interface Props {
    field: DefaultField;
    isOpen: boolean;
    onToggle: () => void;
    /** Null restores the app's own default. */
    onChoose: (key: string | null) => void;
}

export function FieldRows({ field, isOpen, onToggle, onChoose }: Props) {
    const { options, override } = field;
    // A stored value that matches no option. A typed model that defaultFields has already added to
    // the options is found there: its own row is ticked, and custom stays undefined.
    const custom = override && !findOptionByKey(options, override) ? override : undefined;
    // Opens with the unlisted value, if there is one, so that it can be corrected instead of typed
    // anew.
    const askForModel = async () => {
        const typed = await Modal.prompt(t('settingsAgents.customModel'), t('settingsAgents.customModelSubtitleLong'), {
            placeholder: 'model-id',
            defaultValue: custom ?? '',
            confirmText: 'Save',
        });
        // A cancelled prompt or one with nothing but spaces leaves the choice as it was; the
        // default comes back through its own row. " my-model " is stored as "my-model".
        const model = typed?.trim();
        if (model) onChoose(model);
    };
    // The first row is ticked when the override is undefined, so a person who picks the very
    // option that is also the default sees that option ticked instead. The option rows compare the
    // stored key exactly.
    return (
        <DropDown
            title={field.title}
            icon={<RowIcon name={ICONS[field.field]} />}
            value={field.detail}
            isOpen={isOpen}
            onToggle={onToggle}
        >
            <ChoiceItem
                title="Use code default"
                subtitle={field.codeDefaultName}
                style={styles.option}
                checked={override === undefined}
                onPress={() => onChoose(null)}
            />
            {options.map(({ key, name, description }) => (
                <ChoiceItem
                    key={key}
                    title={name}
                    subtitle={description}
                    style={styles.option}
                    checked={key === override}
                    onPress={() => onChoose(key)}
                />
            ))}
            {field.takesCustom ? (
                <ChoiceItem
                    title={t('settingsAgents.customModel')}
                    subtitle={custom ?? t('settingsAgents.customModelSubtitle')}
                    style={styles.option}
                    checked={custom !== undefined}
                    onPress={askForModel}
                />
            ) : null}
        </DropDown>
    );
}

// In line with the title of the field.
const styles = StyleSheet.create({ option: { minHeight: 48, paddingVertical: 8, paddingLeft: 60 } });
