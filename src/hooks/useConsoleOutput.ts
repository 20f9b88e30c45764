import { useEffect } from 'react';
import { loadAppConfig } from '@/sync/appConfig';
import { setConsoleOutputEnabled } from '@/sync/consoleLogging';
import { useLocalSetting } from '@/sync/storage/hooks/accountHooks';

/** Turns console output on if the person has asked for it, or if the build has it on by default. */
export function useConsoleOutput(): void {
    const isWanted = useLocalSetting('consoleLoggingEnabled');
    useEffect(() => {
        setConsoleOutputEnabled(isWanted || loadAppConfig().consoleLoggingDefault === true);
    }, [isWanted]);
}
