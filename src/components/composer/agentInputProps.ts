import type { Ref } from 'react';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import type { EffortLevelOption, ModelModeOption, PermissionModeOption } from '@/sync/agents/modeTables';
import type { ImagePickerItem } from '@/sync/outgoing';
import type { UsageData } from '@/sync/records';
import type { UsageLimits } from '@/sync/sessions/usageLimits';
import type { Metadata } from '@/wire/metadata';
import type { SuggestionFetcher } from './suggestions/suggestionList';

// What the composer takes from its host. Without its callback a control is hidden or dead.

interface FieldProps {
    /** The field keeps its own text: the host reads and replaces it through this handle. */
    ref?: Ref<MultiTextInputHandle>;
    /** Read once. */
    initialValue: string;
    placeholder?: string;
    editable?: boolean;
    minHeight?: number;
    /** What the agent asks needs the room more than a long text. */
    isAgentWaiting?: boolean;
    /** Also told of a change through the handle. */
    onChangeText?: (text: string) => void;
    /** There is something to send, a text or a picture, where there was nothing. */
    onContent?: () => void;
    autocompletePrefixes?: readonly string[];
    autocompleteSuggestions: SuggestionFetcher;
}

export interface SendProps {
    /** The host reads the text, and empties the field once the message is accepted. */
    onSend: () => void;
    /** An earlier message is under way, and no other may follow yet. */
    isSending?: boolean;
    isSendDisabled?: boolean;
    /** The session takes no message now: the button shows a lock, and a press shakes the panel. */
    blockSend?: boolean;
    /** A promise that fails is a stop that failed. */
    onAbort?: () => unknown;
    /** The agent is at work. */
    showAbortButton?: boolean;
}

export interface VoiceProps {
    /** A tap where a hold was needed. Only a phone's composer has a button to hold. */
    onMicPress?: () => void;
    isMicActive?: boolean;
    onMicLongPress?: () => void;
    /** Follows every press that is not cancelled, also a tap. */
    onMicRelease?: () => void;
    onMicCancel?: () => void;
    isVoiceCommandRecording?: boolean;
    /** It began by itself, or its button has gone: a tap ends it. */
    isRecordingUnheld?: boolean;
    isVoiceCommandSending?: boolean;
}

export interface ModeProps {
    metadata?: Metadata | null;
    agentType?: string;
    permissionMode?: PermissionModeOption | null;
    availableModes?: readonly PermissionModeOption[];
    onPermissionModeChange?: (option: PermissionModeOption) => void;
    modelMode?: ModelModeOption | null;
    availableModels?: readonly ModelModeOption[];
    onModelModeChange?: (option: ModelModeOption) => void;
    effortLevel?: EffortLevelOption | null;
    availableEffortLevels?: readonly EffortLevelOption[];
    onEffortLevelChange?: (option: EffortLevelOption) => void;
}

interface PictureProps {
    selectedImages?: readonly ImagePickerItem[];
    /** So many more are on their way. */
    preparingImages?: number;
    onPickImages?: () => void;
    onRemoveImage?: (id: string) => void;
    /** For pictures that are dropped on the field, which a phone cannot do. */
    onAddImages?: (images: ImagePickerItem[]) => void;
}

interface ConnectionStatus {
    text: string;
    color: string;
    dotColor: string;
    isPulsing?: boolean;
    /** Which harnesses the computer has. */
    cliStatus?: { claude: boolean; codex: boolean; gemini?: boolean };
}

export interface PlaceProps {
    /** Null: there is no computer to choose. */
    machineName?: string | null;
    onMachineClick?: () => void;
    currentPath?: string | null;
    onPathClick?: () => void;
}

export interface UsageProps {
    usageData?: Partial<UsageData> | null;
    /** Shows the figures even far from their limits. */
    alwaysShowContextSize?: boolean;
    sessionStatusUsageLimits?: UsageLimits | null;
}

export interface AgentInputProps
    extends FieldProps,
        SendProps,
        VoiceProps,
        ModeProps,
        PictureProps,
        PlaceProps,
        UsageProps {
    sessionId?: string;
    onFileViewerPress?: () => void;
    onAgentClick?: () => void;
    connectionStatus?: ConnectionStatus | null;
    /** Nothing but the field and its main button. */
    zenMode?: boolean;
    /** False fades the rows above and below the panel; they keep their place. */
    showStatusDetails?: boolean;
    /** How far below the composer's top edge its panel begins. */
    onActionAreaOffsetChange?: (offset: number) => void;
}
