import { Pressable, View } from 'react-native';
import { Icon } from '@/components/kit/Icon';
import { MultiTextInput } from '@/components/kit/MultiTextInput';
import { t } from '@/text/t';
import type { AgentInputProps } from './agentInputProps';

export function AgentInput({ ref, initialValue, placeholder, editable, onChangeText, onSend }: AgentInputProps) {
    return (
        <View style={{ padding: 8 }}>
            <MultiTextInput ref={ref} defaultValue={initialValue} {...{ placeholder, editable, onChangeText }} />
            <Pressable
                role="button"
                aria-label={t('voiceCommand.send')}
                onPress={() => onSend()}
                style={{ padding: 11 }}
            >
                <Icon name="arrow-up" size={22} />
            </Pressable>
        </View>
    );
}
