const REFERENCES =
  /第[〇零一二三四五六七八九十百千\d]+条(?:之[一二三四五六七八九十]+)?|[（(]\d{4}[）)][^\s，。；（）()]{2,20}号/g

/** Keeps "第五百二十六条" and "（2026）云0106民初2217号" on one line. For what is read, never for what is copied. */
export const withWholeReferences = (text: string): string =>
  text.replace(REFERENCES, (reference) => [...reference].join("\u2060"))
