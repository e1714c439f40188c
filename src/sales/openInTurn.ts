import { salesServerApis, type SaleReply } from '@/api/salesServerApis'
import type { SaleState } from '@/documents/openSale'
import { stillHere } from '@/frame/navigation/navigation'
import { salesDataSvc } from './salesDataSvc'

/**
 * Another screen than the till makes an order the open sale. When it was left before the answer came, the order goes back
 * to its list, unless its bill `wasOpen` before: what is sold by then must not end up on that. True when the bill is open.
 */
export function openInTurn(
  load: () => Promise<SaleReply | undefined>,
  take: (sale: SaleState) => unknown,
  wasOpen = false,
): Promise<boolean> {
  const isHere = stillHere()
  return salesDataSvc.inTurn(async () => {
    if (!isHere()) return false
    const sale = await load()
    if (typeof sale === 'string') throw sale
    if (sale && isHere()) take(sale)
    else if (sale && !wasOpen) await salesServerApis.cancelSalesApi()
    return !!sale && isHere()
  })
}
