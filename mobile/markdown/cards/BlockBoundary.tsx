import { Component, type ReactNode } from "react"
import type { RichBlockKind } from "../blocks/blockKinds"
import { OmittedRichBlockNote } from "./OmittedRichBlockNote"

/** Shows a note in place of a card that cannot be drawn, so that the rest of the conversation stays readable. */
export class BlockBoundary extends Component<{ readonly kind: RichBlockKind; readonly children: ReactNode }> {
  static getDerivedStateFromError = () => ({ isBroken: true })

  override state = { isBroken: false }

  override render() {
    return this.state.isBroken ? <OmittedRichBlockNote kind={this.props.kind} /> : this.props.children
  }
}
