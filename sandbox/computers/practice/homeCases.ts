import type { PracticeCase } from "./practiceCase.ts"

// Invented like the others. These are old and mostly closed, as on a computer that is seldom switched on.

export const HOME_CASES: ReadonlyArray<PracticeCase> = [
  {
    key: "物业-梧桐里",
    title: "梧桐里业主与物业服务合同",
    cause: "物业服务合同纠纷",
    stage: "已结案",
    emoji: "🏘️",
    client: "梧桐里业主委员会",
    opponent: "静川物业服务有限公司",
    court: "云澜市青梧区人民法院",
    openedDaysAgo: 420,
    files: { "调解书.txt": "双方同意物业费下调百分之十，并在三十日内修复电梯。" },
    conversations: [
      {
        title: "电梯停用能不能少交",
        put: "settled",
        turns: [
          {
            daysAgo: 415,
            ask: "电梯停了两个月，业主可以不交物业费吗？",
            answer: "不宜全部拒交。可以要求按停用的时间和影响减收，并保留报修记录。"
          },
          {
            daysAgo: 330,
            ask: "对方同意降百分之十，签吗？",
            answer: "可以签，同时把修复电梯的期限写进调解书，这样不履行时可以申请执行。"
          }
        ]
      }
    ]
  },
  {
    key: "股权-松庭茶业",
    title: "松庭茶业股权转让",
    cause: "股权转让纠纷",
    stage: "执行",
    emoji: "🍵",
    client: "叶松庭",
    opponent: "秦照野",
    court: "云澜市青梧区人民法院",
    openedDaysAgo: 510,
    dates: [{ kind: "deadline", title: "账户冻结到期", day: 27 }],
    toDo: [{ title: "申请续行冻结", day: 13 }],
    files: { "判决书摘要.txt": "秦照野应于判决生效之日起十日内支付股权转让款 460,000 元。" },
    conversations: [
      {
        title: "申请执行",
        turns: [
          {
            daysAgo: 190,
            ask: "对方一直不付，什么时候申请执行？",
            answer:
              "申请执行的期间是二年，从履行期限的最后一日起算。现在就可以申请，并请法院查询对方名下的财产。"
          },
          {
            daysAgo: 88,
            ask: "查到一辆车和一个空账户。",
            answer: "先申请查封车辆。空账户可以继续冻结，期限一年，到期前记得续冻。"
          }
        ]
      }
    ]
  }
]
