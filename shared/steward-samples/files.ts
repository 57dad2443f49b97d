import { cardSample, LABOUR_CASE, LOAN_CASE, SALES_CASE } from "./stewardSample.ts"

const candidateOf = ({ projectId, projectTitle }: typeof LOAN_CASE, reason: string) => ({
  projectId,
  title: projectTitle,
  reason
})

export const FILE_SAMPLES = [
  cardSample(
    "files",
    "case_facts",
    { kindLabel: "案情要素", userPrompt: "借条扫描件传上来了，把要点记到档案里。" },
    {
      ...LOAN_CASE,
      headline: "从借条里读出四项要素",
      sources: [{ label: "借条扫描件.png" }],
      payload: {
        facts: [
          { id: "lender", label: "出借人", value: "周砚秋", accepted: true },
          { id: "amount", label: "借款本金", value: "300,000 元", accepted: true },
          { id: "interest", label: "约定利息", value: "月息百分之一", accepted: true },
          { id: "due", label: "还款日", value: "2026-07-02", accepted: true }
        ]
      }
    }
  ),
  cardSample(
    "files",
    "file_triage",
    { kindLabel: "新收材料", userPrompt: "刚收到一份传票，看看是哪个案子的。" },
    {
      ...LOAN_CASE,
      headline: "收到开庭传票，建议这样办",
      payload: {
        fileName: "传票_民初2217号.pdf",
        docKind: "court_summons",
        summary: "青梧区人民法院定于 12 月 25 日 9:30 开庭，被传唤人周砚秋。",
        detectedProjectId: LOAN_CASE.projectId,
        candidates: [candidateOf(LOAN_CASE, "案号和当事人都对得上"), candidateOf(LABOUR_CASE, "最近打开过")],
        actions: [
          { id: "file", label: "归入案卷", detail: "放到「法院文书」，改名为「开庭传票」", selected: true },
          { id: "hearing", label: "核对日程", detail: "12 月 25 日 9:30，补上第三法庭", selected: true },
          { id: "tell", label: "通知当事人", detail: "拟一条微信，等您看过再发", selected: false }
        ]
      }
    }
  ),
  cardSample(
    "files",
    "conflict_intake",
    { kindLabel: "利冲建案", userPrompt: "有家公司想委托我们起诉万榆建材，能接吗？" },
    {
      headline: "建案前发现一处潜在冲突",
      payload: {
        client: "霁川装饰工程有限公司",
        counterparties: ["万榆建材有限公司"],
        subject: "买卖合同纠纷",
        hits: [{ name: "万榆建材有限公司", note: "另案的对方当事人，本所代理澄屿云仓" }]
      }
    }
  ),
  cardSample(
    "files",
    "office_export",
    { kindLabel: "导出成品", userPrompt: "把证据目录做成表格，我要交给法院。" },
    {
      ...SALES_CASE,
      headline: "生成证据目录",
      payload: {
        format: "xlsx",
        targetPath: "二审/提交法院/",
        filename: "证据目录.xlsx",
        sheets: [
          { name: "证据目录", rows: Array.from({ length: 12 }, () => []) },
          { name: "质证意见", rows: Array.from({ length: 7 }, () => []) }
        ]
      }
    }
  ),
  cardSample(
    "files",
    "note_file",
    { kindLabel: "随记归案", userPrompt: "昨晚在车上记了一句，帮我归到案子里。" },
    {
      headline: "把这条随记归到案子里",
      payload: {
        text: "贺临川名下有辆白色轿车，常停在青梧路的小区，可以考虑财产保全。",
        candidateSource: "match",
        recordedAt: "2026-12-08T21:42:00+08:00",
        selectedProjectId: LOAN_CASE.projectId,
        candidates: [candidateOf(LOAN_CASE, "提到贺临川"), candidateOf(SALES_CASE, "最近打开过")]
      }
    }
  ),
  cardSample(
    "files",
    "local_fs_write",
    { kindLabel: "整理本地文件", userPrompt: "证据文件夹太乱了，按提交的顺序理一理。" },
    {
      ...LABOUR_CASE,
      headline: "按证据目录整理文件夹",
      payload: {
        folderId: "evidence",
        folderLabel: "证据",
        folderBread: "案件 / 林知夏 / 证据",
        summary: "照证据目录的顺序编号，原件另放",
        ops: [
          { op: "rename", from: "工资明细.csv", to: "02 工资明细.csv" },
          { op: "mkdir", path: "原件" },
          {
            op: "write_text",
            path: "目录.md",
            content:
              "# 证据目录\n\n1. 劳动合同：证明劳动关系和工资标准\n2. 工资明细：证明拖欠的金额\n3. 解除通知：证明单方解除"
          }
        ]
      }
    }
  )
]
