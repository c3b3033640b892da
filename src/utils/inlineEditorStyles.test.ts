/*
 * Compares pieces of HTML before and after the conversion, and limits the time for texts that are
 * hard on regular expressions.
 */
import { expect, test } from 'vitest'
import { inlineEditorStyles } from './inlineEditorStyles'

// Three blanks give 4em because an odd number is rounded up to the next pair. Rows with equal
// sides show what has to stay untouched, down to the double blank inside a tag.
test.each([
  ['plain', 'plain'],
  ['', ''],
  [null, null],
  ['<p>   三个空格</p>', '<p style="text-indent: 4em;">三个空格</p>'],
  ['<p style="color: red">　　全角</p>', '<p style="color: red; text-indent: 2em;">全角</p>'],
  ['<pre>  code</pre>', expect.stringMatching(/^<pre style="[^"]*white-space: pre-wrap;[^"]*"> {2}code<\/pre>$/)],
  ['<p class="ql-align-center">中</p>', '<p style="text-align: center;">中</p>'],
  ['<p class="ql-align-left">左</p>', '<p>左</p>'],
  ['<p class="mine ql-align-center ql-size-large">中</p>', '<p class="mine" style="text-align: center; font-size: 18px;">中</p>'],
  ['<li class="ql-indent-2">二级</li>', '<li style="padding-left: 6em;">二级</li>'],
  [
    '<li class="ql-list" data-list="bullet">点</li>',
    '<li style="display: list-item; list-style-type: disc; margin-left: 1.5em;" data-list="bullet">点</li>',
  ],
  ['<li class="ql-list">项</li>', '<li style="display: list-item; margin-left: 1.5em;">项</li>'],
  ['<H2 style="color: red;">题</H2>', '<H2 style="color: red; font-weight: bold; font-size: 1.5em; margin: 0.5em 0;">题</H2>'],
  ['<img alt="a > b" class="ql-align-right" src="/x.png"/>', '<img style="text-align: right;" alt="a > b" src="/x.png"/>'],
  ['1 < 2 <b  class="mine">粗</b>', '1 < 2 <b  class="mine">粗</b>'],
])('%s gets the styles that the editor meant', (html, shown) => {
  // `toEqual` is needed for the row with `stringMatching`, which `toBe` would compare as an
  // object.
  expect(inlineEditorStyles(html)).toEqual(shown)
})

test('long texts that only begin like HTML take less than a second', () => {
  const began = performance.now()
  // The first text is a tag name that never ends. In the second, the "x" after the semicolons
  // makes a pattern for semicolons at the end fail from each position anew.
  for (const text of [`<${'a'.repeat(1 << 16)}`, `<p class="ql-list" style="${';'.repeat(1 << 16)}x">`]) inlineEditorStyles(text)
  expect(performance.now() - began).toBeLessThan(1000)
})
