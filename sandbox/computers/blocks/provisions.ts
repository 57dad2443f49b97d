/** What this computer has of the official texts, by law and article. */
const PROVISIONS: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  劳动合同法: {
    第四条: "用人单位应当将直接涉及劳动者切身利益的规章制度和重大事项决定公示，或者告知劳动者。",
    第八十七条:
      "用人单位违反本法规定解除或者终止劳动合同的，应当依照本法第四十七条规定的经济补偿标准的二倍向劳动者支付赔偿金。"
  }
}

export interface ProvisionCheck {
  readonly label: string
  readonly extra: {
    readonly status: "verified" | "differs" | "not_found" | "unavailable"
    readonly officialText?: string
  }
}

export const checkProvision = (law: string, article: string, quoted: string): ProvisionCheck => {
  const known = Object.entries(PROVISIONS).find(([name]) => law.includes(name))?.[1]
  if (known === undefined) return { label: "暂时无法核验", extra: { status: "unavailable" } }
  const officialText = known[article]
  if (officialText === undefined) return { label: "没有找到这一条", extra: { status: "not_found" } }
  return officialText === quoted || quoted === ""
    ? { label: "与官方原文一致", extra: { status: "verified" } }
    : { label: "与官方原文有出入", extra: { status: "differs", officialText } }
}
