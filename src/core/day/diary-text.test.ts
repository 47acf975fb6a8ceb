import { htmlToPreview, htmlToText, textToHtml } from './diary-text'

test.each([
  ['a\n\nb', '<p>a</p><p></p><p>b</p>'],
  ['\n \n  1 < 2 & "3" > 2\n\n', '<p>  1 &lt; 2 &amp; "3" &gt; 2</p>'],
  ['&lt; is how "<" is written', '<p>&amp;lt; is how "&lt;" is written</p>'],
])('%j is kept and read back', (text, html) => {
  expect(textToHtml(text)).toBe(html)
  expect(htmlToText(html)).toBe(text.replace(/^\s*\n|\s+$/g, ''))
})

test.each([
  [null, ''],
  ['<P class="x">a</P>\n <p>b<br />c</p>', 'a\nb\nc'],
  ['<div>one</div><div>two</div>', 'onetwo'],
  ['a&nbsp;b &#39;c&apos; &copy; &AMP;lt;', "a b 'c' &copy; &lt;"],
  ['<p>a  \t</p><p>b <b>c</b></p>', 'a\nb c'],
  ['1 < 2', '1 < 2'],
  ['<p>1 < 2, and 3 > 2</p><p>so <b>it</b> is</p>', '1 < 2, and 3 > 2\nso it is'],
  ['<p>I <3 you</p><p>a<b</p>', 'I <3 you\na<b'],
])('%j reads as %j', (html, text) => {
  expect(htmlToText(html)).toBe(text)
})

test('only blank lines are no page', () => {
  expect(textToHtml(' \n\t\n')).toBe('')
})

test('a preview stands on one line', () => {
  expect(htmlToPreview('<p> a</p><p></p><p>b  c</p>')).toBe('a b c')
})

test.each(['<', '<p', '</p>', '</p> ', '<br ', ' ', '&'])('many of %j are read in no time', (piece) => {
  const start = performance.now()
  htmlToText(`${piece.repeat(200_000)}x`)
  expect(performance.now() - start).toBeLessThan(1000)
})
