import type { PracticeCase } from "./practiceCase.ts"

// Invented like the others. Closed long ago, and kept for reference.

export const ARCHIVE_CASES: ReadonlyArray<PracticeCase> = [
  {
    key: "租赁-青石巷铺面",
    title: "青石巷铺面租赁",
    cause: "房屋租赁合同纠纷",
    stage: "已结案",
    emoji: "🗄️",
    client: "陆青禾",
    opponent: "云澜市青石巷商业管理有限公司",
    court: "云澜市青梧区人民法院",
    openedDaysAgo: 1480,
    files: { "归档目录.txt": "1. 租赁合同\n2. 腾退通知\n3. 判决书\n4. 履行凭证" },
    conversations: [
      {
        title: "押金和装修损失",
        turns: [
          {
            daysAgo: 1470,
            ask: "房东提前收回铺面，押金和装修费能要回来吗？",
            answer: "押金可以全额要回。装修费看合同：没有约定的，按剩余租期的比例主张现值损失，需要先做评估。"
          },
          {
            daysAgo: 1210,
            ask: "判决已经履行完了，归档。",
            answer: "归档目录已经整理好，共四份材料。"
          }
        ]
      }
    ]
  }
]
