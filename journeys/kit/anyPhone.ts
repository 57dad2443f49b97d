/** Roles as screen readers name them. */
export type Role =
  | "alertdialog"
  | "button"
  | "checkbox"
  | "dialog"
  | "heading"
  | "img"
  | "link"
  | "menuitem"
  | "radio"
  | "radiogroup"
  | "searchbox"
  | "switch"
  | "tab"
  | "textbox"

export interface Traits {
  readonly name?: string | RegExp
  readonly exact?: boolean
  readonly checked?: boolean
  readonly disabled?: boolean
}

/** What a user chooses from the phone's own files, pictures or camera. */
export interface ChosenFile {
  readonly name: string
  readonly mimeType: string
  readonly buffer: Buffer
}

interface Place {
  getByRole(role: Role, traits?: Traits): Found
  getByText(text: string | RegExp, options?: { readonly exact?: boolean }): Found
  getByTestId(id: string): Found
}

/** Something on the screen, looked for anew each time it is used. */
export interface Found extends Place {
  first(): Found
  last(): Found
  nth(index: number): Found
  or(other: Found): Found
  /** Leaves out everything on a screen that is hidden, such as another tab. */
  filter(options: { readonly visible: true }): Found
  waitFor(options?: { readonly state?: "visible" | "detached"; readonly timeout?: number }): Promise<void>
  /** `delay`: how long the finger stays down, in milliseconds. */
  click(options?: { readonly delay?: number; readonly timeout?: number }): Promise<void>
  dblclick(): Promise<void>
  fill(text: string): Promise<void>
  count(): Promise<number>
  innerText(): Promise<string>
  inputValue(): Promise<string>
  isChecked(): Promise<boolean>
  isDisabled(): Promise<boolean>
  isVisible(): Promise<boolean>
  /** The place within the window, in points. */
  boundingBox(): Promise<{
    readonly x: number
    readonly y: number
    readonly width: number
    readonly height: number
  } | null>
}

/**
 * What a journey can do with any phone, in the words of Playwright: a page in its browser has all of it and more, and so
 * has the app for Android.
 */
export interface AnyPhone extends Place {
  /** Ends the app, and starts it anew by this link, or at its first screen. */
  goto(address: string): Promise<unknown>
  goBack(): Promise<unknown>
  /** Escape does what a phone has a button for: it closes what lies on top, or goes back. */
  readonly keyboard: {
    press(key: "Enter" | "Escape" | "ArrowLeft" | "Backspace"): Promise<void>
    /** Types the text where the caret stands. */
    type(text: string): Promise<void>
  }
  /**
   * Touches whatever lies at this point by then. On Android this takes a journey with real lists, where everything has a
   * place.
   */
  readonly touchscreen: { tap(x: number, y: number): Promise<void> }
  waitForTimeout(milliseconds: number): Promise<void>
  /** Waits until the app asks the user to choose files, or hands her one. */
  waitForEvent(
    event: "filechooser"
  ): Promise<{ setFiles(files: ChosenFile | Array<ChosenFile>): Promise<void> }>
  waitForEvent(event: "download"): Promise<{ suggestedFilename(): string; path(): Promise<string> }>
  context(): { setOffline(isOffline: boolean): Promise<void> }
}
