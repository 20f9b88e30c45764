import { toQR } from 'toqr';

const QUIET = 2;

/** Draws a QR code in a terminal, with two modules in each character. It can be scanned from light and dark themes. */
export function drawQr(text: string): string {
    const modules = toQR(text);
    const size = Math.sqrt(modules.length);
    const isLight = (x: number, y: number) => x < 0 || y < 0 || x >= size || y >= size || !modules[y * size + x];
    const lines: string[] = [];
    for (let y = -QUIET; y < size + QUIET; y += 2) {
        let line = '';
        for (let x = -QUIET; x < size + QUIET; x++) {
            const [upper, lower] = [isLight(x, y), isLight(x, y + 1)];
            line += upper ? (lower ? '█' : '▀') : lower ? '▄' : ' ';
        }
        lines.push(line);
    }
    return lines.join('\n');
}
