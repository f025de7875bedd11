/** The two columns of a quality: "大四六" is 大 beside 六 over 四. */
export function dealContent(label: string): [string[], string[]] | undefined {
  const [a = '', b = '', c = '', d = '', ...more] = label
  if (more.length) return undefined
  if (d)
    return [
      [a, c],
      [b, d],
    ]
  return [[a], c ? [c, b] : [b]]
}
