/**
 * The text of a row, a piece of that text, and the view around them. In a browser they get no touches or layout events.
 */
export { Text as LineText, Text as PieceText, View as LineView } from './bareViews';
