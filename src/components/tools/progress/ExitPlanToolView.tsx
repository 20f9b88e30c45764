/*
 * Shows a call's plan as Markdown and, while permission is asked, lists the remaining filled
 * members of the input below it.
 */
import { View } from 'react-native';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { markTurningSigns } from '@/utils/strings/markTurningSigns';
import { fieldsOf } from '@/utils/values/fields';
import { InputSection, ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { filledMembers } from '../words/filledMembers';
import { textOf } from '../words/inputValues';
import { isAwaitingPermission } from '../words/isAwaitingPermission';

const inset = { paddingHorizontal: 4, marginTop: -8 };

/** A plan, and whatever else would be allowed together with it. */
export function ExitPlanToolView({ tool }: ToolViewProps) {
    const { plan, ...others } = filledMembers(fieldsOf(tool.input));
    // Some agents keep their plan in a file, and only the result repeats it.
    const text = textOf(plan) ?? textOf(fieldsOf(tool.result).plan);
    // A plan that is present but cannot be read as text rejoins the other members, so that it is
    // not lost from view. With no plan in the result, an input of { plan: { a: 1 }, mode: 'x' }
    // lists both members; had the plan been a string, `mode` alone would be listed.
    const more = text === undefined && plan !== undefined ? { plan, ...others } : others;
    return (
        <>
            <ToolSectionView>
                <View style={inset}>
                    <MarkdownView markdown={markTurningSigns(text ?? '<empty>')} offersAnswers={false} />
                </View>
            </ToolSectionView>
            {isAwaitingPermission(tool) && Object.keys(more).length > 0 ? <InputSection input={more} /> : null}
        </>
    );
}
