/** Says which circles may read somebody's private pages. */
export function readersSentence(names: string[]): string {
  if (names.length === 0) {
    return "No circle can read your private pages. To share with one, turn it on on that circle's page."
  }
  const [first, second, third] = names
  const readers =
    names.length > 3
      ? `${first}, ${second} and ${names.length - 2} more circles`
      : [...(third ? [`${first}, ${second}`] : names.slice(0, -1)), names.at(-1)].join(' and ')
  return `${readers} can read your private pages. Change it on each circle's page.`
}
