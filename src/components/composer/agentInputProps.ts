import type { Ref } from 'react';
import type { MultiTextInputHandle } from '@/components/kit/textField/MultiTextInput';
import type { EffortLevelOption, ModelModeOption, PermissionModeOption } from '@/sync/agents/modeTables';
import type { ImagePickerItem } from '@/sync/outgoing';
import type { UsageData } from '@/sync/records';
import type { UsageLimits } from '@/sync/sessions/usageLimits';
import type { Metadata } from '@/wire/metadata';
import type { SuggestionFetcher } from './suggestions/suggestionList';

// What the composer takes from its host. A control without its callback is hidden or does nothing.

interface FieldProps {
    /** The field keeps its own text: the host reads and replaces it through this handle. */
    ref?: Ref<MultiTextInputHandle>;
    /** Read on the first render only. */
    initialValue: string;
    placeholder?: string;
    editable?: boolean;
    minHeight?: number;
    /** The field then grows less, since what the agent asks needs the room more than a long text. */
    isAgentWaiting?: boolean;
    /** Also called when the text is changed through the handle. */
    onChangeText?: (text: string) => void;
    /** Called when there is something to send, a text or a picture, and there was nothing before. */
    onContent?: () => void;
    autocompletePrefixes?: readonly string[];
    autocompleteSuggestions: SuggestionFetcher;
}

export interface SendProps {
    /** The host reads the text, and empties the field once the message is accepted. */
    onSend: () => void;
    /** An earlier message is still being sent, and the next one has to wait. */
    isSending?: boolean;
    isSendDisabled?: boolean;
    /** The session takes no message now: the button shows a lock, and a press shakes the panel. */
    blockSend?: boolean;
    /** If the returned promise is rejected, the agent could not be stopped. */
    onAbort?: () => unknown;
    /** The agent is at work. */
    showAbortButton?: boolean;
}

export interface VoiceProps {
    /** Called for a tap on the microphone, which has to be held. Only the phone's composer has a button to hold. */
    onMicPress?: () => void;
    isMicActive?: boolean;
    onMicLongPress?: () => void;
    /** Called at the end of every press that is not cancelled, even of a tap. */
    onMicRelease?: () => void;
    onMicCancel?: () => void;
    isVoiceCommandRecording?: boolean;
    /** No finger holds this recording: it began by itself, or its button has gone. A tap ends it. */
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
    /** How many more pictures are on their way. */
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
    /** Null if there is no computer to choose. */
    machineName?: string | null;
    onMachineClick?: () => void;
    currentPath?: string | null;
    onPathClick?: () => void;
}

export interface UsageProps {
    usageData?: Partial<UsageData> | null;
    /** Shows the usage even while it is far from its limits. */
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
    /** Shows only the field and its main button. */
    zenMode?: boolean;
    /** If false, the rows above and below the panel fade out, but keep their place. */
    showStatusDetails?: boolean;
    /** How far below the composer's top edge its panel begins. */
    onActionAreaOffsetChange?: (offset: number) => void;
}
