import { watch } from 'vue'
import { rootState } from '@/state/rootState'
import { openPopups, popupButtons, showPopup } from './popups'

/** What waits for its answer however long that takes: `text` says so when the server is gone, until the answer is here. */
export async function whileCutOff<Result>(text: string, answer: Promise<Result>): Promise<Result> {
  const close = watch(
    () => !!rootState.isKassaroServerAvailable,
    (isThere, _, onCleanup) => {
      if (isThere) return
      void showPopup('Offline', text, popupButtons.close)
      const popup = openPopups.at(-1)!
      onCleanup(() => openPopups.includes(popup) && popup.close())
    },
    { flush: 'sync', immediate: true },
  )
  try {
    return await answer
  } finally {
    close()
  }
}
