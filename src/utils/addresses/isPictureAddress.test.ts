import { expect, test } from 'vitest';
import { isPictureAddress } from './isPictureAddress';

test.each([
    ['https://files.example/ada.png', true],
    ['data:image/png;base64,iVBORw0KGgo=', true],
    ['data:image/avif;base64,AAAAIGZ0eXBhdmlm', true],
    ['data:image/heic;base64,AAAAGGZ0eXBoZWlj', true],
    ['thumbhash:/%%%', false],
    ['blurhash:/00/9999/9999', false],
    // An SVG drawing, plain and in base64, under its own type and under that of a picture.
    ['data:image/svg+xml,%3Csvg/%3E', false],
    ['data:image/svg+xml;base64,PHN2Zy8+', false],
    ['data:image/png;base64,PHN2Zy8+', false],
    ['data:image/png;base64,H4sIAAAAAAAA', false],
])('%s may be the picture of a session, a project or a person: %s', (url, isPicture) => {
    expect(isPictureAddress(url)).toBe(isPicture);
});
