/** Where nothing is said of a currency, yuan are meant. */
export const isYuan = (currency: string): boolean =>
  /^(?:|CNY|RMB|CNH|yuan|人民币[元圆]?|[元圆](?:人民币)?|[¥￥])$/i.test(currency.trim())
