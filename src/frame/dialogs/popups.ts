import { reactive } from 'vue'
import type { PopupText } from '../writing/markup'

export interface PopupButton {
  text: string
  /** None: like closing the popup. */
  answer?: boolean
  isMain?: boolean
}

export interface Popup {
  readonly id: number
  title: PopupText
  text: PopupText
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

export const popupButtons = { close, ok, okay, cancelOrOk }

/** The popups that are open, the newest on top. They belong to the app, so they outlive the screen that asked. */
export const openPopups: Popup[] = reactive([])

let shown = 0

export const showPopup = (
  title: PopupText,
  text: PopupText,
  buttons: PopupButton[],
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
  title: PopupText,
  question: PopupText,
  { okText = 'OK', ...start }: { okText?: string; text?: string; placeholder?: string } = {},
): Promise<string | undefined> {
  const input = reactive({ text: '', ...start })
  const buttons = [popupButtons.cancelOrOk[0]!, { text: okText, answer: true, isMain: true }]
  return (await showPopup(title, question, buttons, input)) ? input.text : undefined
}
