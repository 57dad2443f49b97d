import { memo } from "react"
import { withTurningSignsSeen } from "../../../platform/screen/turningSigns"
import { CopyTextButton } from "../../../theme/views/CopyTextButton"
import { useMarkdownCodeHighlight } from "../code/codeHighlight"
import type { CodeLine } from "../code/highlightCode"
import type { MarkdownNode } from "../parse/markdownNode"
import { Box, Code, CodePart, Label, lineSize, Sideways } from "./elements"
import { inGroups, isSameGroup } from "./groups"
import { useMarkdownText } from "./markdownContext"

const drawLine = (line: CodeLine, index: number) => (
  <CodePart key={index}>
    {line.map(({ className = "", text }, part) => (
      <CodePart key={part} className={className}>
        {text}
      </CodePart>
    ))}
    {"\n"}
  </CodePart>
)

interface LinesProps {
  readonly lines: ReadonlyArray<string | CodeLine>
}

/** Some lines of a long code, all in colours or none. */
const Lines = memo(function Lines({ lines }: LinesProps) {
  const { codeColor, fontSize } = useMarkdownText().textStyle
  const size = Math.max(10, Math.round(fontSize * 0.8))
  return (
    <Code style={{ ...lineSize(size, size + 6), color: codeColor }}>
      {typeof lines[0] === "string" ? lines.join("\n") : (lines as ReadonlyArray<CodeLine>).map(drawLine)}
    </Code>
  )
}, isSameGroup)

const LINES_OF_GROUP = 40

const GroupedLines = ({ lines }: LinesProps) =>
  inGroups(lines, LINES_OF_GROUP).map((group, index) => <Lines key={index} lines={group} />)

function HighlightedCodeText({ language, text }: { readonly text: string; readonly language: string }) {
  return <GroupedLines lines={useMarkdownCodeHighlight(text, language) ?? text.split("\n")} />
}

interface NativeCodeBlockProps {
  readonly code: MarkdownNode
  readonly className: string
}

export function NativeCodeBlock({ className, code }: NativeCodeBlockProps) {
  const { codeBlockBackgroundColor, dividerColor, mutedColor } = useMarkdownText().textStyle
  const { content = "", isClosed, language } = code
  const text = withTurningSignsSeen(content.replace(/\n$/, ""))
  return (
    <Box
      className={`overflow-hidden rounded-xl border ${className}`}
      style={{ backgroundColor: codeBlockBackgroundColor, borderColor: dividerColor }}
    >
      <Box
        className="flex flex-row items-center justify-between border-b pl-3"
        style={{ borderColor: dividerColor }}
      >
        <Label className="font-mono text-xs" style={{ color: mutedColor }}>
          {language?.toUpperCase() ?? "代码"}
        </Label>
        <CopyTextButton text={text} accessibilityLabel="复制代码" tintColor={mutedColor} />
      </Box>
      <Sideways>
        <Box className="px-3 py-2.5">
          {/* Colours come when the code is whole: each letter could change those of all others. */}
          {isClosed && language !== undefined ? (
            <HighlightedCodeText text={text} language={language} />
          ) : (
            <GroupedLines lines={text.split("\n")} />
          )}
        </Box>
      </Sideways>
    </Box>
  )
}
