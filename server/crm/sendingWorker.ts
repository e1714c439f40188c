import type { Shop } from '../data'
import { sendWhatIsDue } from './sendWhatIsDue'

const pause = 15_000

/** Sends while the shop is open. Returns the function that ends it. */
export function startSendingWorker(shop: Shop): () => void {
  const send = () => sendWhatIsDue(shop, Date.now())
  const report = (error: unknown) => console.error('Messages could not be sent:', error)
  const timer = setInterval(() => void shop.alone(send).catch(report), pause).unref()
  return () => clearInterval(timer)
}
