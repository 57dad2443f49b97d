import { cardSample, LABOUR_CASE, LOAN_CASE, SALES_CASE, type StewardShowcaseEntry } from "./stewardSample.ts"

const receipt: StewardShowcaseEntry = {
  id: "showcase-receipt",
  category: "special",
  kindLabel: "办理结果",
  kindKey: "receipt",
  userPrompt: "刚才的庭加进日程了吗？",
  receipt: {
    title: "周砚秋案开庭",
    settledLabel: "已登记",
    metaLeft: LOAN_CASE.projectTitle,
    metaRight: "09:12 办妥",
    tile: { unit: "12月", value: "25", tone: "blue" }
  }
}

const thinking: StewardShowcaseEntry = {
  id: "showcase-thinking",
  category: "special",
  kindLabel: "加载思考态",
  kindKey: "thinking",
  userPrompt: "把三个案子的进展各写一句话。",
  thinking: { seconds: 12 }
}

export const SPECIAL_SAMPLES = [
  cardSample(
    "special",
    "autonomy_grant",
    { kindLabel: "权限建议", userPrompt: "期限这种事，以后不用每次问我。" },
    {
      ...LABOUR_CASE,
      headline: "以后直接登记法定期限",
      payload: {
        fromTier: "ask",
        toTier: "auto",
        scope: "global",
        reason: "最近 12 次期限登记您都确认了，没有改过。"
      }
    }
  ),
  cardSample(
    "special",
    "mail_send",
    { kindLabel: "发邮件·红线", userPrompt: "把代理词发给承办法官的邮箱。" },
    {
      ...SALES_CASE,
      headline: "给承办法官发送代理词",
      payload: {
        to: ["ting3@court.example"],
        cc: ["office@firm.example"],
        subject: "澄屿云仓诉万榆建材买卖合同纠纷案代理词",
        body: "审判员您好：\n\n现提交上诉人的代理词，请查收。纸质件会在开庭时提交。\n\n代理词的要点有三：一是验收期只适用于外观瑕疵；二是货架承重不足属于隐蔽瑕疵，检验期间应当从发现之日起算；三是一审没有回应检测报告。\n\n如需补充材料，请与我联系。"
      }
    }
  ),
  cardSample(
    "special",
    "browser_act",
    { kindLabel: "网页操作·红线", userPrompt: "把证据目录提交到法院的诉讼平台。" },
    {
      ...SALES_CASE,
      headline: "在诉讼平台提交证据目录",
      payload: {
        pageTitle: "云澜法院诉讼服务平台",
        goal: "提交二审的证据目录",
        steps: [
          { op: "fill", label: "上诉人", value: "澄屿云仓储运有限公司" },
          { op: "select", label: "材料类型", value: "证据目录" },
          { op: "click", label: "提交" }
        ]
      }
    }
  ),
  cardSample(
    "special",
    "local_fs_trash",
    { kindLabel: "清理本地文件·红线", userPrompt: "重复的扫描件删掉吧。" },
    {
      ...LOAN_CASE,
      headline: "清理两份重复的扫描件",
      payload: {
        folderId: "evidence",
        folderLabel: "证据",
        folderBread: "案件 / 周砚秋 / 证据",
        totalBytes: 5_452_595,
        items: [
          {
            relPath: "借条 (1).png",
            name: "借条 (1).png",
            sizeBytes: 3_250_585,
            modifiedAt: "2026-12-01T10:00:00+08:00"
          },
          {
            relPath: "借条 (2).png",
            name: "借条 (2).png",
            sizeBytes: 2_202_010,
            modifiedAt: "2026-12-01T10:01:00+08:00"
          }
        ]
      }
    }
  ),
  cardSample(
    "special",
    "computer_act",
    { kindLabel: "替你操作电脑·红线", userPrompt: "用电子税务局把发票开了。" },
    {
      ...SALES_CASE,
      headline: "在电子税务局开具代理费发票",
      payload: {
        targetApp: "电子税务局",
        windowTitle: "发票开具",
        pid: 4127,
        plainSteps: [
          "填写购买方：澄屿云仓储运有限公司",
          "填写金额 40,000 元，税率 1%",
          "点击「开具」，停在确认页"
        ]
      }
    }
  ),
  cardSample(
    "special",
    "office_export",
    { kindKey: "failed", kindLabel: "失败重试", userPrompt: "代理词导出成 Word 了吗？" },
    {
      ...SALES_CASE,
      headline: "生成代理词的 Word 文件",
      status: "failed",
      statusNote: "文件正被另一个程序打开，没能写入。关闭后可以重试。",
      payload: { format: "docx", targetPath: "二审/提交法院/", filename: "代理词.docx" }
    }
  ),
  receipt,
  thinking
]
