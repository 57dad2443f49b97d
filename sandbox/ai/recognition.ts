/** A scan as text recognition sees it: blanks between the characters, a table apart, the second page first. */
const SCAN = {
  segments: [
    { text: "出借人将借款交付至指定账户，借款人应于约定的日期前归还。", page: 2 },
    { text: "借 款 合 同", page: 1 },
    { text: "出借人： 周砚秋　借款人： 贺临川", page: 1 }
  ],
  tables: [{ markdown: "| 项目 | 金额 |\n| --- | --- |\n| 本金 | 300,000.00 |", page: 1 }]
}

/** A long contract, at whose end stands what matters most. */
const LONG_CONTRACT = `${"双方应当按照本合同全面履行各自的义务。".repeat(2_736)}争议提交北京仲裁委员会仲裁。`

/** What stands in a file. One whose name has "空白" in it holds none, "长合同" a long one, and a text file what it says. */
export const recognize = async (file: File) => {
  if (file.name.includes("空白")) return { segments: [], tables: [] }
  if (file.name.includes("长合同")) return { segments: [{ text: LONG_CONTRACT, page: 1 }], tables: [] }
  if (file.type.startsWith("text/")) return { segments: [{ text: await file.text(), page: 1 }], tables: [] }
  return SCAN
}
