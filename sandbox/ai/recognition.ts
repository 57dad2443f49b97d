/** A scan as text recognition sees it: blanks between the characters, a table apart, the second page first. */
const SCAN = {
  segments: [
    { text: "出借人将借款交付至指定账户，借款人应于 2023 年 6 月 30 日前归还。", page: 2 },
    { text: "借 款 合 同", page: 1 },
    { text: "出借人： 周砚秋　借款人： 贺临川", page: 1 }
  ],
  tables: [{ markdown: "| 项目 | 金额 |\n| --- | --- |\n| 本金 | 480,000.00 |", page: 1 }]
}

/** What stands in a file. One whose name has "空白" in it holds none, and a text file what it says. */
export const recognize = async (file: File) => {
  if (file.name.includes("空白")) return { segments: [], tables: [] }
  if (file.type.startsWith("text/")) return { segments: [{ text: await file.text(), page: 1 }], tables: [] }
  return SCAN
}
