/** Removes characters that no file name may have. "2024/11/1" becomes "2024-11-1" and not "2024111", which may be another day. */
export const withoutForbiddenSigns = (text: string): string =>
  text.replace(/(\d)[\\/:](?=\d)/g, "$1-").replace(/[\\/:*?"<>|\p{Cc}]/gu, "")
