/*
 * Draws the row that removes a computer, under a title and footer of its own. A press only calls
 * onDelete: asking the person and removing the computer are left to the owner of the callback.
 */
import { StyleSheet } from 'react-native-unistyles';
import { Icon } from '@/components/kit/Icon';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { Spinner } from '@/components/kit/Spinner';
import { t } from '@/text/t';

export function RemovalGroup({ isDeleting, onDelete }: { isDeleting: boolean; onDelete: () => void }) {
    // While isDeleting is set, a spinner replaces the icon and the row is disabled, so a second
    // press cannot start another removal.
    return (
        <ItemGroup title={t('machine.dangerZone')} footer={t('machine.deleteFooter')}>
            <Item
                title={t('machine.delete')}
                titleStyle={styles.danger}
                icon={isDeleting ? <Spinner /> : <Icon name="trash-outline" size={24} style={styles.danger} />}
                showChevron={false}
                disabled={isDeleting}
                onPress={onDelete}
            />
        </ItemGroup>
    );
}

const styles = StyleSheet.create({ danger: { color: '#FF3B30' } });
