import type { Computer } from '../computer';
import { runShell, type ShellAnswer } from '../scratch/shell';
import { systemShell } from '../scratch/shellProcess';

/** Runs a command of the phone as a real computer does: in the shell of its own system. */
export const runPhoneCommand = (
    { scratch, mostPrintedBytes }: Computer,
    command: string,
    cwd: string,
    timeoutMs?: number,
): Promise<ShellAnswer> => runShell(scratch, command, cwd, timeoutMs, mostPrintedBytes, systemShell);
