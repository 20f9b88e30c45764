import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { t } from '@/text/t';
import { TerminalNotice } from './TerminalNotice';

/** Shown for a link that only works in a web browser: the phone pairs nothing from it. */
export function TerminalConnect() {
    return (
        <ItemList>
            <ItemGroup>
                <TerminalNotice
                    icon="laptop-outline"
                    title={t('terminal.webBrowserRequired')}
                    text={t('terminal.webBrowserRequiredDescription')}
                />
            </ItemGroup>
        </ItemList>
    );
}
