import { Item } from '@/components/kit/list/Item';
import { LIST_LATE_MS, useHasElapsed } from '@/components/kit/useHasElapsed';
import { t } from '@/text/t';
import { RowIcon } from './RowIcon';

/** Shown in place of the account's computers until the relay has sent them. The app keeps asking for them. */
export function LoadingComputers() {
    const isLate = useHasElapsed(LIST_LATE_MS);
    return (
        <Item
            loading
            title={t('common.loading')}
            subtitle={isLate ? t('modals.serverUnreachable') : undefined}
            subtitleLines={0}
            icon={<RowIcon name="desktop-outline" tone="off" />}
        />
    );
}
