import { lexer, type Token, type Tokens } from "marked"
import { Fragment, memo, type ReactNode } from "react"
import { ScrollView, View } from "react-native"
import { BOLD_PAIR_BREAK, withLooseBoldPairs } from "../markdown/looseBoldPairs"
import { links } from "../platform/exchange/links"
import { joinClasses } from "../theme/joinClasses"
import { showTopToast } from "../theme/overlays/topToast"
import { AppText } from "../theme/text/AppText"
import { MessageHeading, MessageText } from "./MessageText"

/** Agents write some characters as in HTML. */
const CHARACTERS: Readonly<Record<string, string>> = {
  "&amp;": "&",
  "&lt;": "<",
  "&gt;": ">",
  "&quot;": '"',
  "&#39;": "'",
  "&nbsp;": "\u00a0"
}
const withCharacters = (text: string) =>
  text.replace(/&(?:amp|lt|gt|quot|#39|nbsp);/g, (name) => CHARACTERS[name]!)

const openLink = (url: string) =>
  links.open(withCharacters(url)).catch(() => showTopToast("无法打开这个链接"))

function Inline({ tokens }: { readonly tokens: ReadonlyArray<Token> | undefined }): ReactNode {
  return tokens?.map((token, index) => <InlineToken key={index} token={token} />)
}

function InlineToken({ token }: { readonly token: Token }) {
  switch (token.type) {
    case "strong":
      return (
        <AppText className="font-orvel-bold text-md-strong">
          <Inline tokens={token.tokens} />
        </AppText>
      )
    case "em":
      return (
        <AppText className="italic">
          <Inline tokens={token.tokens} />
        </AppText>
      )
    case "del":
      return (
        <AppText className="line-through">
          <Inline tokens={token.tokens} />
        </AppText>
      )
    case "codespan":
      return <AppText className="font-mono text-md-inline-code">{token["text"]}</AppText>
    case "br":
      return "\n"
    case "escape":
      return token["text"]
    case "checkbox":
      // Stands in place of the item's bullet.
      return null
    case "html":
      // The one tag that agents use, for lines within a cell of a table. All others show as they are written.
      return /^<br\s*\/?>$/i.test(token.raw) ? "\n" : token.raw
    case "link":
      return (
        <AppText
          accessibilityRole="link"
          className="text-md-link"
          onPress={() => void openLink((token as Tokens.Link).href)}
        >
          <Inline tokens={token.tokens} />
        </AppText>
      )
    default:
      if ("tokens" in token && token.tokens) return <Inline tokens={token.tokens} />
      return withCharacters(String("text" in token ? token.text : token.raw)).replaceAll(BOLD_PAIR_BREAK, "")
  }
}

function Table({ table }: { readonly table: Tokens.Table }) {
  const rows = [table.header, ...table.rows]
  return (
    <ScrollView horizontal contentContainerClassName="min-w-full" showsHorizontalScrollIndicator={false}>
      <View
        className="flex-1 rounded-xl border border-border"
        style={{ minWidth: table.header.length * 104 }}
      >
        {rows.map((cells, row) => (
          <View key={row} className={joinClasses("flex-row", row > 0 && "border-t border-border")}>
            {cells.map((cell, column) => (
              <AppText
                key={column}
                selectable
                className={joinClasses(
                  "flex-1 px-3 py-2 text-sm text-md-body",
                  row === 0 && "font-orvel-bold"
                )}
                style={{ textAlign: cell.align ?? "left" }}
              >
                <Inline tokens={cell.tokens} />
              </AppText>
            ))}
          </View>
        ))}
      </View>
    </ScrollView>
  )
}

function List({ list }: { readonly list: Tokens.List }) {
  const first = list.start === "" ? 1 : list.start
  const marker = ({ checked, task }: Tokens.ListItem, index: number) => {
    // The last character keeps Android from drawing an emoji.
    if (task) return checked ? "☑\ufe0e" : "☐"
    return list.ordered ? `${first + index}.` : "•"
  }
  return (
    <View className="gap-1.5">
      {list.items.map((item, index) => (
        <View key={index} className="flex-row gap-2">
          <MessageText className="min-w-4 text-foreground-muted">{marker(item, index)}</MessageText>
          <View className="min-w-0 flex-1 gap-1.5">
            <Blocks tokens={item.tokens} />
          </View>
        </View>
      ))}
    </View>
  )
}

/** While a reply grows, only its last block differs from the one before. */
const Block = memo(
  function Block({ token }: { readonly token: Token }) {
    switch (token.type) {
      case "heading":
        return (
          <MessageHeading selectable level={token["depth"]} className="mt-2 font-orvel-bold text-md-strong">
            <Inline tokens={token.tokens} />
          </MessageHeading>
        )
      case "list":
        return <List list={token as Tokens.List} />
      case "table":
        return <Table table={token as Tokens.Table} />
      case "code":
        return (
          <ScrollView horizontal className="rounded-xl bg-md-code-bg" contentContainerClassName="px-3 py-2.5">
            <AppText selectable className="font-mono text-sm text-md-code-text">
              {token["text"]}
            </AppText>
          </ScrollView>
        )
      case "blockquote":
        return (
          <View className="gap-2 border-l-2 border-md-blockquote-border pl-3">
            <Blocks tokens={token.tokens ?? []} />
          </View>
        )
      case "hr":
        return <View className="my-1 h-px bg-md-hr" />
      default:
        return (
          <MessageText selectable className="text-md-body">
            <InlineToken token={token} />
          </MessageText>
        )
    }
  },
  (before, after) => before.token.type === after.token.type && before.token.raw === after.token.raw
)

function Blocks({ tokens }: { readonly tokens: ReadonlyArray<Token> }) {
  return tokens.map((token, index) =>
    ["space", "def", "checkbox"].includes(token.type) ? (
      <Fragment key={index} />
    ) : (
      <Block key={index} token={token} />
    )
  )
}

const blocksOf = (text: string): ReadonlyArray<Token> => {
  try {
    return lexer(withLooseBoldPairs(text))
  } catch {
    // Thousands of quotes or lists inside one another are too much for the parser, and no reason to show nothing.
    return [{ type: "text", raw: text, text }]
  }
}

/** The markdown of a reply. */
export function ReplyText({ text }: { readonly text: string }) {
  return (
    <View className="gap-3">
      <Blocks tokens={blocksOf(text)} />
    </View>
  )
}
