/*
 * Builds two groups of rows for a session's details: a notice that the command line tool is
 * outdated, and the facts that identify the session. The identifiers go through one table, which
 * gives each row its texts and its copy action. Nothing is stored here; the connection and the
 * resume command are worked out anew at each render.
 */
import { ItemGroup } from '@/components/kit/list/ItemGroup';
import { build } from '@/constants/build';
import { copyAndTell } from '@/modal/copyAndTell';
import type { Session } from '@/sync/records';
import { getResumeCommand } from '@/sync/sessions/resumeCommand';
import { isSessionOnline } from '@/sync/sessions/sessionState';
import { useIsLineDown } from '@/sync/storage/hooks/accountHooks';
import { t } from '@/text/t';
import { formatDateTime } from '@/utils/formatDateTime';
import { CopyableItem, InfoRow } from './InfoRow';
import { shortenIdentifier } from './sessionFacts';

export function OutdatedGroup() {
    // The command is used twice below: as the text to copy, and in the place where the identifier
    // rows pass their message about a finished copy.
    const command = `${build.installCommand}@latest`;
    return (
        <ItemGroup>
            <InfoRow
                title={t('sessionInfo.cliVersionOutdated')}
                subtitle={t('sessionInfo.updateCliInstructions')}
                icon="warning-outline"
                color="orange"
                showChevron={false}
                onPress={() => copyAndTell(() => command, command, t('common.error'))}
            />
        </ItemGroup>
    );
}

export function IdentityGroup({ session }: { session: Session }) {
    const { metadata } = session;
    // Whether the session is online and whether the phone's own line is down are separate facts.
    // The line goes first: with the session online but the line down, the row reads as line down
    // and is grey, since green needs both.
    const isConnected = isSessionOnline(session);
    const isLineDown = useIsLineDown();
    // A session that is online gets no resume command. For the others the row still depends on
    // whether a command could be made.
    const resumeCommand = isConnected ? null : getResumeCommand(session);
    // Each entry holds the identifier, the icon, the title, the message after copying and the one
    // after a failure, in the order in which they are taken apart below. The constant assertion
    // keeps a type for each position; without it the icon would be no more than a string. Titles
    // must differ, as they are also the row keys.
    const identifiers = [
        [
            session.id,
            'finger-print-outline',
            'sessionInfo.jorviSessionId',
            'sessionInfo.jorviSessionIdCopied',
            'sessionInfo.failedToCopySessionId',
        ],
        [
            metadata?.claudeSessionId,
            'code-outline',
            'sessionInfo.claudeCodeSessionId',
            'sessionInfo.claudeCodeSessionIdCopied',
            'sessionInfo.failedToCopyClaudeCodeSessionId',
        ],
        [
            metadata?.codexThreadId,
            'code-outline',
            'sessionInfo.codexThreadId',
            'sessionInfo.codexThreadIdCopied',
            'sessionInfo.failedToCopyCodexThreadId',
        ],
    ] as const;
    // An identifier that is missing or empty gets no row. Only the display is shortened: a press
    // copies the whole identifier.
    return (
        <ItemGroup>
            {identifiers.map(([id, icon, title, copied, failed]) =>
                id ? (
                    <InfoRow
                        key={title}
                        title={t(title)}
                        subtitle={shortenIdentifier(id)}
                        icon={icon}
                        onPress={() => copyAndTell(() => id, t(copied), t(failed))}
                    />
                ) : null,
            )}
            {resumeCommand ? (
                <CopyableItem
                    title="Resume Command"
                    subtitle={resumeCommand}
                    icon="terminal-outline"
                    copyText={resumeCommand}
                />
            ) : null}
            <InfoRow
                title={t('sessionInfo.connectionStatus')}
                subtitle={t(isLineDown ? 'status.lineDown' : isConnected ? 'status.online' : 'status.offline')}
                icon="pulse-outline"
                color={isConnected && !isLineDown ? 'green' : 'grey'}
            />
            <InfoRow
                title={t('sessionInfo.created')}
                subtitle={formatDateTime(session.createdAt)}
                icon="calendar-outline"
            />
            <InfoRow
                title={t('sessionInfo.lastUpdated')}
                subtitle={formatDateTime(session.updatedAt)}
                icon="time-outline"
            />
            <InfoRow title={t('sessionInfo.sequence')} detail={String(session.seq)} icon="git-commit-outline" />
        </ItemGroup>
    );
}
