let collator: Intl.Collator | undefined

/**
 * Orders names as a lawyer looks for them: Chinese ones by their pinyin, whatever language the phone speaks. Makes one
 * collator for all names; `localeCompare` would have a phone make one for each comparison.
 */
export const compareNames = (a: string, b: string): number => {
  // oxlint-disable-next-line no-restricted-properties -- The one of all lists, made when the first is sorted.
  collator ??= new Intl.Collator("zh")
  return collator.compare(a, b)
}
