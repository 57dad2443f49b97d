/** What every platform's secure storage takes as a key; ".." is left for the parts of long values. */
export const checkSecureKey = (key: string): string => {
  if (!/^[\w-]+(\.[\w-]+)*$/.test(key)) throw new Error("Key is not fit for secure storage")
  return key
}
