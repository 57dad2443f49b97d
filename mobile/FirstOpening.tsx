import { useEffect, useState } from "react"
import { Text } from "react-native"
import { openDatabase } from "./platform/database"

/** Keeps the moment at which the app was first opened on this device. */
const firstOpening = async (): Promise<Date> => {
  const database = await openDatabase("first-opening.db")
  try {
    await database.exec("CREATE TABLE IF NOT EXISTS opening (id INTEGER PRIMARY KEY, at INTEGER NOT NULL)")
    await database.run("INSERT OR IGNORE INTO opening (id, at) VALUES (1, ?)", Date.now())
    const opening = await database.get<{ at: number }>("SELECT at FROM opening WHERE id = 1")
    return new Date(opening?.at ?? Date.now())
  } finally {
    await database.close()
  }
}

const formatted = (moment: Date) =>
  moment.toLocaleString("zh-CN", { dateStyle: "long", timeStyle: "medium", hour12: false })

export function FirstOpening() {
  const [text, setText] = useState("")

  useEffect(() => {
    let current = true
    firstOpening().then(
      (moment) => current && setText(`首次打开：${formatted(moment)}`),
      (error: unknown) => {
        console.warn("The moment of the first opening could not be kept.", error)
        if (current) setText("本机数据库无法打开，请关闭其他梧岚窗口后重试。")
      }
    )
    return () => {
      current = false
    }
  }, [])

  return <Text className="mt-4 text-sm text-foreground-muted">{text}</Text>
}
