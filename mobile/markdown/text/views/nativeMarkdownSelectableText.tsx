import { type Key, memo, type ReactNode } from "react"
import { Text, type TextStyle } from "react-native"
import { AppText } from "../../../theme/text/AppText"
import { codeSize, colorOf, headingMeasures, isBold, isUnderlined } from "../look/runLook"
import type { NativeMarkdownTextStyle } from "../look/textStyle"
import { WEB_MARK, WEB_MARK_FAMILY } from "../look/webMark"
import { isSameStyle, type NativeMarkdownRun, type RunStyle } from "../runs/markdownRun"
import { pressOf } from "./links"
import { type MarkdownTextContext, useMarkdownText } from "./markdownContext"

interface DrawnText {
  /** React's key, if the text is one of several. */
  readonly key?: Key
  readonly runs: ReadonlyArray<NativeMarkdownRun>
  /** How the text looks where a run does not say otherwise. */
  readonly around?: RunStyle
  /** The text's element in a browser. */
  readonly as?: "p" | "span" | "td" | "th" | "h1" | "h2" | "h3" | "h4" | "h5" | "h6"
  readonly className?: string
}

const measuresOf = (run: RunStyle, look: NativeMarkdownTextStyle) => {
  const { fontSize, lineHeight } = look
  const { spacing = 0 } = run
  switch (run.role) {
    case "heading":
      return headingMeasures(look, run.headingLevel)
    case "spacer":
      return { fontSize: spacing, lineHeight: spacing }
    default:
      return { fontSize: run.code ? codeSize(look) : fontSize, lineHeight }
  }
}

const styleOf = (run: RunStyle, look: NativeMarkdownTextStyle): TextStyle => ({
  ...measuresOf(run, look),
  color: look[colorOf(run)],
  fontStyle: run.italic ? "italic" : "normal",
  fontWeight: isBold(run) ? "700" : "400",
  ...(look.fontFamily !== undefined && !run.code && { fontFamily: look.fontFamily }),
  textDecorationLine: run.strikethrough ? "line-through" : isUnderlined(run) ? "underline" : "none"
})

const MARK: TextStyle = {
  fontFamily: WEB_MARK_FAMILY,
  fontStyle: "normal",
  fontWeight: "400",
  textDecorationLine: "none"
}

interface RunProps {
  readonly run: NativeMarkdownRun
  /** Only the first run of a web link has the link's sign before it. */
  readonly beginsWebLink: boolean
}

const isSameRun = (before: RunProps, after: RunProps) =>
  before.run.text === after.run.text &&
  before.beginsWebLink === after.beginsWebLink &&
  isSameStyle(before.run, after.run)

const Run = memo(function Run({ beginsWebLink, run }: RunProps) {
  const text = useMarkdownText()
  const press = pressOf(run, text)
  return (
    <AppText
      className={run.code ? "font-mono" : ""}
      style={styleOf(run, text.textStyle)}
      {...(press && { accessibilityRole: "link", onPress: press })}
    >
      {beginsWebLink && <Text style={MARK}>{WEB_MARK}</Text>}
      {run.text}
    </AppText>
  )
}, isSameRun)

/**
 * A text from which any part can be selected. It has no icons for files, as these would be copied as unreadable signs. This is
 * no component, and words that look like the text around them get none: each would slow down a long reply.
 */
export const nativeMarkdownSelectableText = (
  { selectable, textStyle }: MarkdownTextContext,
  { around = {}, className = "", key, runs }: DrawnText
): ReactNode => (
  <AppText
    key={key}
    selectable={selectable}
    className={className}
    style={styleOf(around, textStyle)}
    {...(around.role === "heading" && { accessibilityRole: "header" })}
  >
    {runs.map((run, index) =>
      isSameStyle(run, around) ? (
        run.text
      ) : (
        <Run
          key={index}
          run={run}
          beginsWebLink={run.externalHost !== undefined && runs[index - 1]?.href !== run.href}
        />
      )
    )}
  </AppText>
)
