import { withCommas } from "@quarnix/shared/withCommas"
import { formatAssistantDate } from "../assistantTime"
import type { CardKind, CardReading } from "../cardView"
import { labelIn } from "../labels"
import { entriesOf, joined, numberOf, textOf, textsOf } from "../payload"
import { doneTile, quoteBody, row, rowsBody } from "../rows"

// What leaves the office: messages, mails, and letters about money.

const CHANNELS = { sms: "短信", email: "邮件", mail: "邮件", wechat: "微信" }

const readMessage = ({ headline, payload }: CardReading) => {
  const variants = entriesOf(payload["variants"]).flatMap((entry) => {
    const [id, text] = [textOf(entry["id"]), textOf(entry["text"])]
    return id === "" || text === "" ? [] : [{ id, label: textOf(entry["label"], id), text }]
  })
  const chosen = variants.find(({ id }) => id === textOf(payload["selectedVariantId"])) ?? variants[0]
  const recipient = textOf(payload["recipient"])
  return {
    title: textOf(headline, recipient && `发给${recipient}`, "对外话术"),
    body: quoteBody(chosen?.text ?? ""),
    copy: chosen === undefined ? null : { text: chosen.text, variantId: chosen.id },
    variants,
    selectedVariantId: chosen?.id ?? null,
    receiptTile: doneTile(labelIn(CHANNELS, textOf(payload["channel"]).toLowerCase()) ?? "消息", "ok")
  }
}

const readMail = ({ payload }: CardReading) => ({
  body: rowsBody([
    ...row("收件人", textsOf(payload["to"]).join("、")),
    ...row("抄送", textsOf(payload["cc"]).join("、")),
    ...row("主题", textOf(payload["subject"]))
  ]),
  note: textOf(payload["body"], "发出后不可撤回，请到电脑上确认"),
  receiptTile: doneTile("邮件", "redline")
})

const inYuan = (amount: string) => `¥${withCommas(amount)}`

const amountOf = ({ amount, amountCents, amountText }: CardReading["payload"]): string => {
  const cents = numberOf(amountCents)
  if (cents !== null) return inYuan((cents / 100).toFixed(cents % 100 === 0 ? 0 : 2))
  const yuan = numberOf(amount)
  // A sum of yuan may come as 0.30000000000000004.
  return yuan === null ? textOf(amountText) : inYuan(String(Number(yuan.toFixed(3))))
}

const readMoney = (lineOf: (reading: CardReading) => string) => (reading: CardReading) => {
  const { payload } = reading
  const value = amountOf(payload)
  const sub = textOf(lineOf(reading), payload["stageLabel"], payload["milestone"]) || null
  return {
    figure: value === "" ? null : { value, sub },
    body: quoteBody(textOf(payload["letterText"])),
    receiptTile: { unit: "账务", value: "¥", tone: "ok" } as const
  }
}

const readReceived = readMoney(({ now, payload }) =>
  joined([
    formatAssistantDate(textOf(payload["receivedOn"]), now),
    textOf(payload["method"]),
    textOf(payload["reference"])
  ])
)

const readDue = readMoney(({ now, payload }) => {
  const dueOn = textOf(payload["dueOn"])
  return dueOn === "" ? "" : `应于 ${formatAssistantDate(dueOn, now)} 前支付`
})

const readFeeRequest = (reading: CardReading) => {
  const letter = textOf(reading.payload["letterText"])
  return { ...readDue(reading), copy: letter === "" ? null : { text: letter, variantId: "letter" } }
}

export const OUTSIDE_KINDS = {
  outbound_message: { title: "对外话术", approve: "复制文字", read: readMessage },
  mail_send: { title: "发送邮件", tone: "danger", read: readMail },
  fee_request: { title: "请款", approve: "复制请款函", read: readFeeRequest },
  payment_record: { title: "登记回款", approve: "登记回款", read: readReceived }
} as const satisfies Readonly<Record<string, CardKind>>
