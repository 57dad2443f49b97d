import type { KeyboardEvent, MouseEvent } from "react"
import type { ViewStyle } from "react-native"
import { FileEntryIcon } from "../../links/FileEntryIcon"
import { runClasses } from "../look/runClasses"
import type { RunStyle } from "../runs/markdownRun"
import { drawRun } from "./browserRuns"
import { addressOf, type LinkRuns, pressOf } from "./links"
import { useMarkdownText } from "./markdownContext"
import { WebMark } from "./WebMark"

const IN_LINE = { display: "inline", verticalAlign: -2, marginInline: 3 } as unknown as ViewStyle

interface BrowserLinkProps {
  readonly runs: LinkRuns
  readonly around: RunStyle
}

/** A link in a browser. If it leads out of the app, it is an `<a>`, with all that browsers offer for one. */
export function BrowserLink({ around, runs }: BrowserLinkProps) {
  const text = useMarkdownText()
  const [{ externalHost, fileIcon, href, text: name }] = runs
  const link: RunStyle = {
    ...around,
    ...(href !== undefined && { href }),
    ...(externalHost !== undefined && { externalHost }),
    ...(fileIcon !== undefined && { fileIcon })
  }
  const press = pressOf(link, text)
  const address = addressOf(link)
  const className = runClasses(link)
  const icon = fileIcon !== undefined && <FileEntryIcon path={name} size={14} style={IN_LINE} />
  const words = runs.map((run, index) => drawRun(run, index, link))
  if (press === undefined) {
    return (
      <span className={className}>
        {icon}
        {words}
      </span>
    )
  }
  if (address === undefined) {
    return (
      <span
        role="link"
        tabIndex={0}
        className={`cursor-pointer ${className}`}
        onClick={press}
        onKeyDown={(event: KeyboardEvent) => event.key === "Enter" && press()}
      >
        {icon}
        {words}
      </span>
    )
  }
  const onClick = (event: MouseEvent) => {
    // With Ctrl, ⌘ or Shift held, the browser itself opens the address, in a new tab or window.
    if (event.ctrlKey || event.metaKey || event.shiftKey) return
    event.preventDefault()
    press()
  }
  return (
    <a href={address} rel="noopener noreferrer" target="_blank" className={className} onClick={onClick}>
      {externalHost !== undefined && <WebMark host={externalHost} hasSiteIcon={text.hasSiteIcons} />}
      {words}
    </a>
  )
}
