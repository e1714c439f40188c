/*
 * Prints jobs sent by the shop's other devices, but only on the host machine. Each connection
 * event leads to a check of the current socket, and its four print events go straight to the local
 * printing functions.
 */
import type { Socket } from 'socket.io-client'
import { configDataSvc } from '@/api/configDataSvc'
import { kassaroSocktServr } from '@/connection/kassaroSocktServr'
import { printTicket } from '@/sales/kitchenPrinters'
import type { PrintJobs } from '@/receipts/records'
import { listen } from '@/state/events'
import { printHelperSvc } from '@/printing/printHelperSvc'

let followed: Socket | undefined

/** What other devices of the shop print on the server's own machine. */
const followPrintJobs = (socket: Socket<{ [Job in keyof PrintJobs]: (paper: PrintJobs[Job]) => void }>) =>
  socket
    .on('printSalesReceipt', (sale) => printHelperSvc.print(sale))
    .on('printPurchaseReceipt', (purchase) => printHelperSvc.printReceiveReciept(purchase))
    .on('printCreditReceipt', (payment) => printHelperSvc.printCreditReceipt(payment))
    .on('printKotReceipt', (ticket) => printTicket(ticket))

export function startPushedPrintJobs(): void {
  listen('kassaroSocktServr_Connctd', () => {
    const { socketServer } = kassaroSocktServr
    // A second connection event for the same socket stops here; subscribing again would print
    // every receipt twice.
    if (!socketServer || socketServer === followed || !configDataSvc.isOnHostKassaroClient()) return
    followed = followPrintJobs(socketServer)
  })
}
