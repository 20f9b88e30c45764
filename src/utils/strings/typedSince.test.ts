import { expect, it } from 'vitest';
import { typedSince } from './typedSince';

it.each([
    ['Fix the parser ', 'Fix the parser ', ''],
    ['Fix the parser ', 'Fix the parser and add ', 'and add '],
    ['Fix the parser', 'Please fix. Fix the parser', 'Please fix.'],
    ['Fix the parser', 'Fix the old parser', 'old'],
    ['Fix the parser now', 'Fix the parser', ''],
    ['Fix the parser', 'Fix the lexer ', 'Fix the lexer '],
    ['修复解析器', '修复解析器并添加测试', '并添加测试'],
    // The first letter of the new word stands below the last syllable until the word's second letter comes.
    ['고쳐 줘요', '고쳐 줘용', 'ㅇ'],
    ['할 일', '할 읽', 'ㄱ'],
    ['고쳐 줘요', '고쳐 줘서', '고쳐 줘서'],
    ['aa', 'aaa', 'a'],
    ['ok', 'look', 'look'],
    ['', 'Next', 'Next'],
])('of %j, which was sent, and %j, which the field holds now, %j is left', (sent, held, left) => {
    expect(typedSince(sent, held)).toBe(left);
});
