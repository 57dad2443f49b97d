const REFERENCES =
  /第[〇零一二三四五六七八九十百千\d]+条(?:之[一二三四五六七八九十]+)?|[（(]\d{4}[）)][^\s，。；（）()]{2,20}号|[^\s，。；（）()]{2,12}〔\d{4}〕第?\d+号|转\d+/g

/**
 * Keeps "第五百二十六条", "（2026）云0106民初2217号", "云青劳人仲案〔2026〕318号" and the "转8801" of a telephone number on one
 * line. For what is read, never for what is copied.
 */
export const withWholeReferences = (text: string): string =>
  text.replace(REFERENCES, (reference) => [...reference].join("\u2060"))
