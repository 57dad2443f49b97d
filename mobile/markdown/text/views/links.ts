import { openAddress } from "../../links/openAddress"
import type { NativeMarkdownRun, RunStyle } from "../runs/markdownRun"
import type { MarkdownTextContext } from "./markdownContext"

/** The address of a link that leads out of the app, to a page, a mail or a call. */
export const addressOf = ({ externalHost, href }: RunStyle): string | undefined =>
  externalHost !== undefined || /^(?:mailto|tel):/i.test(href ?? "") ? href : undefined

/** What a press on the text does, if anything. Files and citations open only with `onLinkPress`. */
export const pressOf = (run: RunStyle, { onLinkPress }: MarkdownTextContext): (() => void) | undefined => {
  const { href } = run
  if (href === undefined) return undefined
  if (onLinkPress !== undefined) return () => onLinkPress(href)
  return addressOf(run) === undefined ? undefined : () => openAddress(href)
}

/** All runs of one link, or a single run that is no link. */
export type LinkRuns = readonly [NativeMarkdownRun, ...ReadonlyArray<NativeMarkdownRun>]

/** Groups neighbouring runs that lead to the same place: to a user, and to a screen reader, they are one link. */
export const linkGroups = (runs: ReadonlyArray<NativeMarkdownRun>): ReadonlyArray<LinkRuns> => {
  const groups: Array<LinkRuns> = []
  for (const run of runs) {
    const last = groups.at(-1)
    if (last !== undefined && run.href !== undefined && last[0].href === run.href) {
      groups[groups.length - 1] = [...last, run]
    } else groups.push([run])
  }
  return groups
}
