import { withUnit } from "@quarnix/contracts/readableText"
import { isYuan } from "@quarnix/shared/isYuan"
import { fieldsOf } from "@quarnix/shared/jsonFields"
import { withCommas } from "@quarnix/shared/withCommas"
import { formatAssistantDate } from "../assistantTime"
import type { CardKind, CardReading } from "../cardView"
import { spokenLabel } from "../labels"
import { joined, letterOf, listOf, missingNote, numberOf, proseOf, saidIn, textOf, wordsOf } from "../payload"
import { doneTile, quoteBody, row, rowsBody } from "../rows"

// Cards about what leaves the office: messages, mails, and letters about money.

const CHANNELS = { sms: "短信", email: "邮件", mail: "邮件", wechat: "微信" }

const readMessage = ({ headline, payload }: CardReading) => {
  const given = payload["variants"]
  const variants = listOf(given).flatMap((entry, place) => {
    const fields = fieldsOf(entry)
    const text = letterOf(typeof entry === "string" ? entry : fields["text"])
    const label = wordsOf(fields["label"]) || `第 ${place + 1} 版`
    return text === "" ? [] : [{ id: textOf(fields["id"]), label, text }]
  })
  const proposed = textOf(payload["selectedVariantId"])
  const selectedVariant = Math.max(
    0,
    variants.findIndex(({ id }) => id !== "" && id === proposed)
  )
  const recipient = wordsOf(payload["recipient"])
  return {
    title: textOf(headline, recipient && `发给${recipient}`, "对外话术"),
    body: quoteBody(variants[selectedVariant]?.text ?? saidIn(payload)),
    variants,
    selectedVariant,
    note: missingNote(given, variants.length, "版"),
    // Without a wording, the button would copy nothing.
    isUnclear: variants.length === 0,
    receiptTile: doneTile(spokenLabel(CHANNELS, textOf(payload["channel"]).toLowerCase()) ?? "消息", "ok")
  }
}

const readMail = ({ payload }: CardReading) => ({
  body: rowsBody([
    ...row("收件人", wordsOf(payload["to"])),
    ...row("抄送", wordsOf(payload["cc"])),
    ...row("主题", wordsOf(payload["subject"]))
  ]),
  note: proseOf(payload["body"], "发出后不可撤回，请到电脑上确认"),
  receiptTile: doneTile("邮件", "redline")
})

/** The currency of a sum, or null for yuan. */
const foreignCurrency = ({ currency }: CardReading["payload"]): string | null => {
  const name = wordsOf(currency)
  return isYuan(name) ? null : name
}

/** Signs of a foreign currency in a written sum, such as "3000美元". */
const FOREIGN_SUM = /[美港澳欧英镑韩台铢卢盾郎坡$€£₩A-Z]|[日加新]元/i

const amountOf = (payload: CardReading["payload"]): string => {
  const { amount, amountCents, amountText } = payload
  const currency = foreignCurrency(payload)
  const written = (sum: string) =>
    currency === null ? `¥${withCommas(sum)}` : `${withCommas(sum)} ${currency}`
  const cents = numberOf(amountCents)
  if (cents !== null) return written((cents / 100).toFixed(cents % 100 === 0 ? 0 : 2))
  const unit = wordsOf(payload["unit"])
  const whole = numberOf(amount) ?? numberOf(amountText)
  // The number may come as 0.30000000000000004. Six places are enough: in 万元, the sixth is a cent.
  const sum = whole === null ? "" : String(Number(whole.toFixed(6)))
  if (sum !== "" && isYuan(unit)) return written(sum)
  const text = withUnit(sum === "" ? textOf(amountText, amount, amountCents) : withCommas(sum), unit)
  return currency === null || text === "" || text.includes(currency) ? text : `${text} ${currency}`
}

const readMoney = (lineOf: (reading: CardReading) => string) => (reading: CardReading) => {
  const { payload } = reading
  const value = amountOf(payload)
  const sub = wordsOf(lineOf(reading), payload["stageLabel"], payload["milestone"]) || null
  return {
    figure: value === "" ? null : { value, sub },
    body: quoteBody(proseOf(payload["letterText"])),
    receiptTile: { unit: "账务", value: "¥", tone: "ok" } as const
  }
}

const readDue = readMoney(({ now, payload }) => {
  const dueOn = wordsOf(payload["dueOn"])
  return dueOn === "" ? "" : `应于 ${formatAssistantDate(dueOn, now)} 前支付`
})

const readFeeRequest = (reading: CardReading) => {
  const letter = letterOf(reading.payload["letterText"])
  return { ...readDue(reading), copy: letter || null, isUnclear: letter === "" }
}

const readReceived = readMoney(({ now, payload }) =>
  joined([
    formatAssistantDate(wordsOf(payload["receivedOn"]), now),
    wordsOf(payload["method"]),
    wordsOf(payload["reference"])
  ])
)

const readPayment = (reading: CardReading) => {
  const details = readReceived(reading)
  const { figure } = details
  // The computer would register a foreign sum in yuan.
  const isForeign =
    foreignCurrency(reading.payload) !== null ||
    FOREIGN_SUM.test(figure?.value.replace(/RMB|CNY/gi, "") ?? "")
  return { ...details, isUnclear: figure === null || isForeign }
}

export const OUTSIDE_KINDS = {
  outbound_message: { title: "对外话术", approve: "复制文字", read: readMessage },
  mail_send: { title: "发送邮件", tone: "danger", read: readMail },
  fee_request: { title: "请款", approve: "复制请款函", read: readFeeRequest },
  payment_record: { title: "登记回款", approve: "登记回款", read: readPayment }
} as const satisfies Readonly<Record<string, CardKind>>
