/** The text of a row, a piece inside it, and what holds a row. They take no part in touches or layout events in a browser. */
export { Text as LineText, Text as PieceText, View as LineView } from './bareViews';
