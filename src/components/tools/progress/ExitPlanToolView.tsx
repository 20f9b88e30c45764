import { View } from 'react-native';
import { MarkdownView } from '@/components/markdown/MarkdownView';
import { ToolSectionView } from '../card/ToolSectionView';
import type { ToolViewProps } from '../card/toolViewProps';
import { PlanInputSchema } from '../words/toolSchemas';

const inset = { paddingHorizontal: 4, marginTop: -8 };

export function ExitPlanToolView({ tool }: ToolViewProps) {
    return (
        <ToolSectionView>
            <View style={inset}>
                <MarkdownView markdown={PlanInputSchema.safeParse(tool.input).data?.plan ?? '<empty>'} />
            </View>
        </ToolSectionView>
    );
}
