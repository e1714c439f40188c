import { onScopeDispose, watch } from 'vue'
import { isShopArriving } from '@/frame/copyProgress'
import { refuseScan } from '@/frame/keys/scans'
import { itemDataSvc } from './itemDataSvc'

/** A restart has all goods by then, also on a slow phone. Who scans on during a first copy is told. */
const patience = 5000

const isKnown = (text: string): boolean =>
  !!(itemDataSvc.getItemByScannedNumber(text) ?? itemDataSvc.getItemByItemCode(text))

/** Made by a controller: searches once more when what nobody knows yet has arrived, or says that it was not added. */
export function awaitGoods(search: (text: string) => void): (text: string) => void {
  const waiting = new Set<() => void>()
  onScopeDispose(() => waiting.forEach((giveUp) => giveUp()))

  return (text) => {
    const items = itemDataSvc.getAllItems()
    const stop = watch([isShopArriving, () => items.length], () => {
      if (isShopArriving() && !isKnown(text)) return
      end()
      search(text)
    })
    function end(): void {
      stop()
      clearTimeout(timer)
      waiting.delete(giveUp)
    }
    function giveUp(): void {
      end()
      refuseScan(text, 'the goods of this shop are still arriving')
    }
    const timer = setTimeout(giveUp, patience)
    waiting.add(giveUp)
  }
}
