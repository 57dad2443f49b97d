export type RichTone = "red" | "amber" | "green" | "blue"

export const TONE_TEXT_CLASS: Readonly<Record<RichTone, string>> = {
  red: "text-adaptive-rose-600-400",
  amber: "text-adaptive-amber-700-300",
  green: "text-adaptive-emerald-700-400",
  blue: "text-adaptive-blue-600-400"
}

export const TONE_TINT_CLASS: Readonly<Record<RichTone, string>> = {
  red: "bg-adaptive-rose-500-a12-a16",
  amber: "bg-adaptive-amber-500-a12-a16",
  green: "bg-adaptive-emerald-500-a12-a16",
  blue: "bg-adaptive-blue-500-a20-blue-400-a15"
}
