/** A link in Markdown. Its name may have brackets of its own: "合同[定稿].docx". */
const LINK = /!?\[((?:[^[\]]|\[[^[\]]*\])*)\]\(([^()]*(?:\([^()]*\)[^()]*)*)\)/g

/** Whether the round brackets behind square ones hold text and no address: "[公司名称](以下简称甲方)" is no link. */
export const isAside = (address: string): boolean => /^[^./\\#:]*[^\0-\x7f][^./\\#:]*$/.test(address)

/** Replaces links in Markdown by their names. */
export const withLinkNames = (text: string): string =>
  text.replace(LINK, (link, name: string, address: string) => (isAside(address) ? link : name))
