import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { ItemList } from '@/components/kit/list/ItemList';
import { t } from '@/text/t';
import { TerminalNotice } from './TerminalNotice';

/** The phone pairs nothing from these links. */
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
