/** "合同[定稿].docx" has brackets of its own. */
const LINK = /!?\[((?:[^[\]]|\[[^[\]]*\])*)\]\(([^()]*(?:\([^()]*\)[^()]*)*)\)/g

/** "[公司名称](以下简称甲方)": no page and no file is called so, and it is there to be read. */
export const isAside = (address: string): boolean => /^[^./\\#:]*[^\0-\x7f][^./\\#:]*$/.test(address)

/** Links as they read when they are set. */
export const withLinkNames = (text: string): string =>
  text.replace(LINK, (link, name: string, address: string) => (isAside(address) ? link : name))
