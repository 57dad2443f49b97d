import { useEffect, useState } from "react"
import { View } from "react-native"
import { GalleryChoice } from "../theme/gallery/GalleryChoice"
import { AppText } from "../theme/text/AppText"
import { AppTextInput } from "../theme/text/AppTextInput"
import { ControlPill } from "../theme/views/ControlPill"
import { AssistantMarkdownContent } from "./AssistantMarkdownContent"
import { REPLY_SAMPLES } from "./replySamples"
import { useMarkdownBaseStyles } from "./text/look/textStyle"

/** The sample reply grows by `PIECE` letters every `PACE_MS`, about as fast as an agent writes. */
const PACE_MS = 50
const PIECE = 12

const FORMS = [
  { id: "set", label: "排版" },
  { id: "bare", label: "原文" }
] as const

/** Part of the gallery: shows any text as a reply, either finished or while it is being written. */
export function ReplySection() {
  const [sample, setSample] = useState<string>(REPLY_SAMPLES[0].id)
  const [text, setText] = useState<string>(REPLY_SAMPLES[0].text)
  const [written, setWritten] = useState<number | null>(null)
  const [form, setForm] = useState<(typeof FORMS)[number]["id"]>("set")
  const isWriting = written !== null && written < text.length

  useEffect(() => {
    if (!isWriting) return
    const timer = setInterval(() => setWritten((length) => (length ?? 0) + PIECE), PACE_MS)
    return () => clearInterval(timer)
  }, [isWriting])

  const choose = (id: string) => {
    setSample(id)
    setText(REPLY_SAMPLES.find((each) => each.id === id)?.text ?? "")
    setWritten(null)
  }
  const { fontSize, lineHeight } = useMarkdownBaseStyles().assistant
  const shown = text.slice(0, written ?? undefined)
  return (
    <View className="gap-4">
      <GalleryChoice label="样例" options={REPLY_SAMPLES} chosen={sample} choose={choose} />
      <AppTextInput
        accessibilityLabel="回复的原文"
        multiline
        className="h-32 font-mono text-sm"
        value={text}
        onChangeText={setText}
      />
      <View className="flex-row flex-wrap gap-4">
        <GalleryChoice label="形式" options={FORMS} chosen={form} choose={setForm} />
        <ControlPill
          variant="neutral"
          icon={isWriting ? "stop.fill" : "play"}
          label={isWriting ? "停止" : "逐字播放"}
          onPress={() => setWritten(isWriting ? null : 0)}
        />
      </View>
      <View className="w-full max-w-[760px] self-center">
        {form === "set" ? (
          <AssistantMarkdownContent text={shown} messageId="gallery" streaming={isWriting} />
        ) : (
          <AppText selectable style={{ fontSize, lineHeight }}>
            {shown}
          </AppText>
        )}
      </View>
    </View>
  )
}
