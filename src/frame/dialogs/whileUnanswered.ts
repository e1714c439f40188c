import { rootState } from '@/state/rootState'
import { openPopups, popupButtons, showPopup } from './popups'

const patience = 4000
const pause = 1000

/**
 * On a line that fell silent, `text` says within seconds what is under way, until its answer is here. Work that waits for
 * a person instead says nothing.
 */
export async function whileUnanswered<Result>(text: string, answer: Promise<Result>): Promise<Result> {
  let close: (() => void) | undefined
  const look = () => {
    if (rootState.isKassaroServerAvailable && !rootState.isAnswerLate) {
      timer = setTimeout(look, pause)
      return
    }
    void showPopup({ title: 'No answer yet', text }, popupButtons.close)
    const popup = openPopups.at(-1)!
    close = () => openPopups.includes(popup) && popup.close()
  }
  let timer = setTimeout(look, patience)
  try {
    return await answer
  } finally {
    clearTimeout(timer)
    close?.()
  }
}
