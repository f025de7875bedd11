/** What a text says, whichever little words it says it with: "行板。", "柔和地", "速度渐渐变慢", "稍快的速度". */
function meaningOf(text: string) {
  const said = text
    .normalize('NFKC')
    .toLowerCase()
    // "慢一些" is 稍慢; "稍慢一些" says no more
    .replace(/(^|速度|[\s\p{P}])([快慢])一?(些|点儿?)/gu, '$1稍$2')
    .replace(/[\s\p{P}地的得而或了]/gu, '')
    .replace(/^(速度(?!.*[强弱响轻大小])|力度|音量|声音)/, '')
    .replace(/([快慢板])速度$/, '$1')
    .replace(/(逐渐|逐步|渐渐|渐)([变转加增减放](?!速))?/g, '渐')
  // "一点一点" is made of nothing else
  return said.replace(/一?(些|点儿?)/g, '') || said
}

/** "渐(强|响)" are two wordings. */
function spelledOut(meaning: string): string[] {
  const [group, choices = ''] = /\((.*?)\)/.exec(meaning) ?? []
  return group ? choices.split('|').flatMap((one) => spelledOut(meaning.replace(group, one))) : [meaning]
}

/** Whether a text gives one of the meanings, or several: "柔和、甜美". They are listed as "柔(和|美)/甜美". */
export function isMeant(text: string, listed: string[]): boolean {
  const words = new Set(listed.flatMap((meanings) => meanings.split('/').flatMap(spelledOut)).map(meaningOf))
  words.delete('')
  const isMadeOf = (rest: string): boolean =>
    words.has(rest) || [...words].some((word) => rest.startsWith(word) && isMadeOf(rest.slice(word.length)))
  return isMadeOf(meaningOf(text))
}
