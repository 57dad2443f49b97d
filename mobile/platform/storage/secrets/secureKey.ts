/** Returns the key, or throws if some platform's secure storage would refuse it. ".." is reserved for parts of long values. */
export const checkSecureKey = (key: string): string => {
  if (!/^[\w-]+(\.[\w-]+)*$/.test(key)) throw new Error("Key is not fit for secure storage")
  return key
}
