import { memo } from 'react';
import { Text } from '@/components/kit/Text';
import { isHiddenToolCall } from '../words/knownTools';
import { getToolActivityLabel } from '../words/toolLabels';
import type { ToolViewProps } from './toolViewProps';

export const ToolView = memo(({ tool }: ToolViewProps) =>
    isHiddenToolCall(tool) ? null : <Text numberOfLines={1}>{getToolActivityLabel(tool)}</Text>,
);
