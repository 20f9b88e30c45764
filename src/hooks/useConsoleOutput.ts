import { useEffect } from 'react';
import { loadAppConfig } from '@/sync/appConfig';
import { setConsoleOutputEnabled } from '@/sync/consoleLogging';
import { useLocalSetting } from '@/sync/storage/hooks/accountHooks';

/** The console speaks as soon as the person asks for it, and falls silent again where the build does not want it. */
export function useConsoleOutput(): void {
    const isWanted = useLocalSetting('consoleLoggingEnabled');
    useEffect(() => {
        setConsoleOutputEnabled(isWanted || loadAppConfig().consoleLoggingDefault === true);
    }, [isWanted]);
}
