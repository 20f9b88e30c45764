import { expect, it } from 'vitest';
import { seededRandom } from '../seededRandom';
import { sanitizeDiagnosticText } from './diagnosticText';

it.each([
    ['upload failed for s3://bucket/a/b.png?X-Amz-Date=1&X-Amz-Signature=ab', 'upload failed for [url:bucket]'],
    ['see s3://bucket:9000/a/b now', 'see [url:bucket:9000] now'],
    ['fetch failed:https://relay.example/v1', 'fetch failed:[url:relay.example]'],
    ['at http://[::1]:3005/blobs/x', 'at [url:[::1]:3005]'],
    ['https://user:pass@files.example/x', '[url:files.example]'],
    ['status:404', '[url:status]'],
    ['Authorization: Bearer abc.def-ghi', 'Authorization: [redacted-token]'],
    ['Authorization:Bearer abc.def-ghi', '[url:authorization]'],
    ['https://files.example/?auth=Bearer abc.def', '[url:files.example]'],
    ['saved to /data/user/0/app/cache/x.png', 'saved to [local-file]'],
    ['file:///storage/x.png failed\nnext', '[local-file]\nnext'],
    ['bad image data:image/png;base64,iVBO\nRw0K and more', 'bad image [data-uri]'],
    ['ref=sessions/abc/def', 'ref=[attachment-ref]'],
    ['(ref abc/def)', '(ref=[attachment-ref])'],
    ['ref: abc/def', 'ref=[attachment-ref]'],
    ['ref:abc/def', '[url:ref]'],
    [' /sessions/abc/def?x=1', ' [attachment-ref]'],
    ['see jorvi/u1/att/9 now', 'see [attachment-ref] now'],
    ['at C:\\Temp\\x.png, retry', 'at [local-file], retry'],
    ['C:/Users/x/file.png failed', '[local-file]'],
    ['query ?X-Amz-Date=1&X-Amz-Expires=2 end', 'query ?[redacted-query] end'],
    ['Attachment too large (max 10MB)', 'Attachment too large (max 10MB)'],
])('cleans %j', (text, clean) => {
    expect(sanitizeDiagnosticText(text)).toBe(clean);
});

it('leaves a clean text as it is', () => {
    const pieces =
        'data: file: file:// C:/ c:\\ x ab 1 _ . + [ ] ( ) " \' , = : / // :// s3:// https:// Bearer ref ref= jorvi/ /sessions/ a/b/c ? token= X-Amz-Date= /var/ host:9000 [::1] [url: [url] < @ % signature='
            .split(' ')
            .concat(' ', '\n', 'Bearer ', 'ref ');
    const random = seededRandom(7);
    for (let run = 0; run < 20_000; run++) {
        let text = '';
        for (let count = random() * 9; count > 0; count--) text += pieces[Math.floor(random() * pieces.length)];
        const clean = sanitizeDiagnosticText(text);
        expect(sanitizeDiagnosticText(clean), text).toBe(clean);
    }
});
