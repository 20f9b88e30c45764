/*
 * Shows the computer in view, its speech engine and the state of its key as rows of one group.
 * `useVoiceConfig` is called once, and its result is passed down whole, so rows and dialogs work
 * on the same computer, report and busy state. The phase and the report decide whether a hint, a
 * retry row or the two setting rows appear.
 */
import { useEffect } from 'react';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { Modal } from '@/modal/Modal';
import { useStorage } from '@/sync/storage/hooks/useStorage';
import { t } from '@/text/t';
import { LoadingComputers } from '../LoadingComputers';
import { RowIcon } from '../RowIcon';
import { ValueItem } from '../ValueItem';
import { type ConfigItem, findItem, itemStatusKind, PROVIDER_KEY, TOKEN_KEY } from './configMessages';
import { useVoiceConfig, type VoiceConfig } from './useVoiceConfig';
import { askForKey, offerComputers, offerEngines, offerKeyActions } from './voiceDialogs';
import { noticeText, providerLabel, tokenSubtitle } from './voiceTexts';

/** The computer's speech engine and the key of its cloud service. */
export function VoiceTtsCard() {
    const config = useVoiceConfig();
    const { notice, clearNotice } = config;
    // The notice is cleared as soon as its alert is requested. If the same notice is raised again
    // later, that counts as a change and brings a new alert.
    useEffect(() => {
        if (!notice) return;
        Modal.alert(t('voiceTts.title'), noticeText(notice));
        clearNotice();
    }, [notice, clearNotice]);
    return (
        <ItemGroup title={t('voiceTts.title')} footer={t('voiceTts.footer')}>
            <ComputerRow config={config} />
            <Rows config={config} />
        </ItemGroup>
    );
}

/**
 * Covers the phases in which there is nothing to set. `Rows` looks up whatever phase is left after
 * `ready` and `error`, so a new phase needs an entry here.
 */
const HINTS = {
    legacy: { text: 'voiceTts.legacyHint', icon: 'desktop-outline' },
    'no-machine': { text: 'voiceTts.noMachine', icon: 'cloud-offline-outline' },
    loading: { text: 'voiceTts.loading', icon: 'hourglass-outline' },
} as const;

/** Names the computer whose speech engine and key the card shows. A press offers the other computers. */
function ComputerRow({ config }: { config: VoiceConfig }) {
    const { computerName, computers, busy } = config;
    if (!computerName) return null;
    // A lone computer gets no press handler, as there is nothing to switch to.
    return (
        <Item
            title={computerName}
            icon={<RowIcon name="desktop-outline" />}
            disabled={busy}
            onPress={computers.length > 1 ? () => offerComputers(config) : undefined}
        />
    );
}

function Rows({ config }: { config: VoiceConfig }) {
    const { phase, report, droppedSecret, refresh } = config;
    const isKnown = useStorage((state) => state.machinesLoaded);
    // Until the machines have loaded, finding none proves nothing, so a loading row stands in for
    // the hint.
    if (phase === 'no-machine' && !isKnown) return <LoadingComputers />;
    if (phase !== 'ready' && phase !== 'error') {
        return <ValueItem title={t(HINTS[phase].text)} icon={<RowIcon name={HINTS[phase].icon} tone="quiet" />} />;
    }
    const engine = findItem(report, PROVIDER_KEY);
    const key = findItem(report, TOKEN_KEY);
    // The phase `error` is not checked by itself: if the report still holds both items, they are
    // shown. A missing report ends here, because `findItem` finds nothing in it. A missing key is
    // tolerated only if its item was dropped on purpose, and `KeyRow` then shows an error of its
    // own.
    if (!engine || (!key && !droppedSecret)) {
        return (
            <ValueItem
                title={t('voiceTts.loadFailed')}
                detail={t('voiceTts.retry')}
                icon={<RowIcon name="alert-circle-outline" tone="danger" />}
                onPress={refresh}
            />
        );
    }
    return (
        <>
            <EngineRow item={engine} config={config} />
            <KeyRow item={key} config={config} />
        </>
    );
}

function EngineRow({ item: { value, status, choices }, config }: { item: ConfigItem; config: VoiceConfig }) {
    // Without choices the row only displays the engine. The status `needs_key` brings no error
    // line here, since `itemStatusKind` keeps it apart from errors.
    return (
        <ValueItem
            title={t('voiceTts.providerTitle')}
            subtitle={itemStatusKind(status) === 'error' ? t('voiceTts.providerError') : undefined}
            detail={providerLabel(value)}
            icon={<RowIcon name="volume-high-outline" />}
            disabled={config.busy}
            onPress={choices?.length ? () => offerEngines(choices, config) : undefined}
        />
    );
}

/** `item` is missing if the computer's report of the key held more than may be shown. */
function KeyRow({ item, config }: { item: ConfigItem | undefined; config: VoiceConfig }) {
    const row = { title: t('voiceTts.tokenTitle'), icon: <RowIcon name="key-outline" />, disabled: config.busy };
    // Whether a key is stored is unknown here, so a press calls `refresh` instead of offering to
    // enter or change one.
    if (!item) return <ValueItem {...row} subtitle={t('voiceTts.tokenError')} onPress={config.refresh} />;
    // A secret's value tells only whether there is one. 'configured' leads to the actions for an
    // existing key, anything else straight to entering one.
    const isSet = item.value === 'configured';
    return (
        <ValueItem
            {...row}
            subtitle={tokenSubtitle(item)}
            subtitleLines={0}
            detail={isSet ? t('voiceTts.tokenConfigured') : t('voiceTts.tokenMissing')}
            onPress={() => (isSet ? offerKeyActions(config) : askForKey(config))}
        />
    );
}
