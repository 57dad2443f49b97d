/** Without the signs that no file name may hold. Dates and parts stay apart: 2024/11/1 is not 2024/1/11. */
export const withoutForbiddenSigns = (text: string): string =>
  text.replace(/(\d)[\\/:](?=\d)/g, "$1-").replace(/[\\/:*?"<>|\p{Cc}]/gu, "")
