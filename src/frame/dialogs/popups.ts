import { reactive } from 'vue'
import type { PopupText } from '../writing/markup'

export interface PopupButton {
  text: string
  /** None: like closing the popup. */
  answer?: boolean
  isMain?: boolean
}

/** One record for both, so that nobody gives them in the wrong order. */
export interface TitledText {
  title: PopupText
  text: PopupText
}

export interface Popup extends TitledText {
  readonly id: number
  buttons: PopupButton[]
  /** A line of text that the popup asks for. */
  input?: { text: string; placeholder?: string }
  /** The answer is none when the popup was closed by other means than a button. */
  close: (answer?: boolean) => void
}

const close: PopupButton[] = [{ text: 'Close', answer: true, isMain: true }]
const okay: PopupButton[] = [{ text: 'Okay', answer: true, isMain: true }]
const ok: PopupButton[] = [{ text: 'OK', answer: true, isMain: true }]
const cancelOrOk: PopupButton[] = [{ text: 'Cancel', answer: false }, ...ok]

export const popupButtons = { close, ok, okay }

/** The popups that are open, the newest on top. They belong to the app, so they outlive the screen that asked. */
export const openPopups: Popup[] = reactive([])

let shown = 0

/** A question, unless other buttons are given. */
export const showPopup = (
  { title, text }: TitledText,
  buttons = cancelOrOk,
  input?: Popup['input'],
): Promise<boolean | undefined> =>
  new Promise((resolve) => {
    const popup: Popup = reactive({
      id: ++shown,
      title,
      text,
      buttons,
      input,
      close(answer) {
        openPopups.splice(openPopups.indexOf(popup), 1)
        resolve(answer)
      },
    })
    openPopups.push(popup)
  })

/** Asks for a line of text; resolves with none when the question is cancelled. */
export async function showPrompt(
  question: TitledText,
  { okText = 'OK', ...start }: { okText?: string; text?: string; placeholder?: string } = {},
): Promise<string | undefined> {
  const input = reactive({ text: '', ...start })
  const buttons = [cancelOrOk[0]!, { text: okText, answer: true, isMain: true }]
  return (await showPopup(question, buttons, input)) ? input.text : undefined
}
