/** The text of a row, and a piece inside it. They take no part in touches or layout events in a browser. */
export { Text as LineText, Text as PieceText } from './bareViews';
