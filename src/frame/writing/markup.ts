/** Text of popups in which bold, line breaks and colour are the app's own and everything inserted is plain text. */
export class Markup {
  constructor(readonly html: string) {}
}

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

const asHtml = (value: unknown): string =>
  value instanceof Markup
    ? value.html
    : String(value ?? '')
        .replace(/[&<>"']/g, (sign) => entities[sign]!)
        .replace(/\n/g, '<br>')

/** markup`<b>${name}</b> is already added`: the name cannot bring markup of its own. */
export const markup = (texts: TemplateStringsArray, ...values: unknown[]): Markup =>
  new Markup(texts.map((text, index) => text + (index < values.length ? asHtml(values[index]) : '')).join(''))

export type PopupText = string | Markup

export const popupHtml = (text: PopupText): string => asHtml(text)
