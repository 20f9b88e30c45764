/*
 * Shows one row each for Claude and GitHub, where a press connects or disconnects depending on
 * what the profile says. The profile decides the subtitle and the action together, so the two stay
 * in step. Each row has its own useJorviAction, and its busy flag goes to that row's loading state
 * alone.
 */
import { useRouter } from 'expo-router';
import { useAuth } from '@/auth/AuthContext';
import { Item } from '@/components/kit/list/Item';
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { useJorviAction } from '@/hooks/useJorviAction';
import { useProfile } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { RowIcon } from '../RowIcon';
import { confirmAndDisconnectGitHub, confirmAndDisconnectVendor, connectGitHub } from '../services/connections';
import { VendorIcon } from '../services/VendorIcon';
import { VENDOR_TITLES } from '../services/vendors';

export function ConnectedAccountsGroup() {
    const router = useRouter();
    const { credentials } = useAuth();
    const { github, connectedServices } = useProfile();
    // The Claude connection is kept as an entry in a list of services, unlike GitHub, which has
    // its own field in the profile.
    const hasClaude = connectedServices.includes('anthropic');
    // Connecting takes place on a page of its own, so this branch just navigates. The async
    // function gives both branches a promise.
    const [isClaudeBusy, pressClaude] = useJorviAction(async () =>
        hasClaude
            ? confirmAndDisconnectVendor(credentials, 'anthropic', 'Claude')
            : router.navigate('/settings/connect/claude'),
    );
    // Connecting starts right here without a change of page. The `github` value also supplies the
    // login for the subtitle.
    const [isGitHubBusy, pressGitHub] = useJorviAction(() =>
        github ? confirmAndDisconnectGitHub(credentials) : connectGitHub(credentials),
    );
    return (
        <ItemGroup title={t('settings.connectedAccounts')}>
            <Item
                title={VENDOR_TITLES.anthropic}
                subtitle={hasClaude ? t('settingsAccount.statusActive') : t('settings.connectAccount')}
                icon={<VendorIcon vendor="anthropic" />}
                loading={isClaudeBusy}
                showChevron={false}
                onPress={pressClaude}
            />
            <Item
                title={t('settings.github')}
                subtitle={
                    github ? t('settings.githubConnected', { login: github.login }) : t('settings.connectGithubAccount')
                }
                icon={<RowIcon name="logo-github" tone={github ? 'on' : 'quiet'} />}
                loading={isGitHubBusy}
                showChevron={false}
                onPress={pressGitHub}
            />
        </ItemGroup>
    );
}
