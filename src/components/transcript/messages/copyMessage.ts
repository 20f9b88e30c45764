import { clipboard } from '@/platform/input/clipboard';

/** Whether the clipboard took the text. */
export async function copyMessage(text: string): Promise<boolean> {
    try {
        await clipboard.writeText(text);
        return true;
    } catch (error) {
        console.error('Failed to copy message:', error);
        return false;
    }
}
