const SAID = [
  "周砚秋：贺总，这个月的利息什么时候方便？",
  "贺临川：再宽限几天，货款一到就转给你。",
  "周砚秋：好的，麻烦尽快。",
  "贺临川：放心，都是老邻居了。"
]

/** Long enough that no computer sends all of it as text. */
const MESSAGES = 24_000

/** A chat as messengers write it into a file. */
export const chatExport = (): string =>
  Array.from({ length: MESSAGES }, (_, index) => `[${index + 1}] ${SAID[index % SAID.length]}`).join("\n")

const WORK = ["地基开挖", "钢筋绑扎", "混凝土浇筑", "外墙材料进场", "消防管线安装"]

export const diaryName = (day: number): string => `监理日志 ${String(day).padStart(4, "0")}.txt`

export const diaryPage = (day: number): string =>
  `监理日志（第 ${day} 号）\n\n施工内容：${WORK[day % WORK.length]}\n施工人数：${20 + (day % 17)} 人\n检查结果：符合要求\n`
