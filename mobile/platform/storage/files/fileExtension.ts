/** "pdf" for "起诉状.PDF". A name without a dot is returned whole, and so is found in no list of extensions. */
export const fileExtension = (name: string): string => name.slice(name.lastIndexOf(".") + 1).toLowerCase()
