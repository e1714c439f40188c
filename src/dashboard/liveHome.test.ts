/*
 * Checks that each sale reaches the home of its own shop and no other. Two shops are given one
 * common port, and each home starts there; the one that meets the wrong shop moves on to its own
 * address. Sales are then made one by one, and after each the quantities of both homes are
 * compared.
 */
import { effectScope } from 'vue'
import { WebSocket } from 'ws'
import { expect, it, vi } from 'vitest'
import { freePort, openTestShop, visitor, type TestShop } from '../../server/testing'
import { serverInUse } from '@/api/kassaroServerDetails'
import { rootState } from '@/state/rootState'
import { createScope } from '@/state/scope'
import { eventually } from '@/testing/localDatabases'
import { iHomeCntrlr } from './iHomeCntrlr'
import { openMqtt } from './mqttConnection'
import { computeUrl } from './SigV4Utils'

vi.stubGlobal(
  'WebSocket',
  class extends WebSocket {
    constructor(address: string, protocol: string) {
      super(address, protocol, { rejectUnauthorized: false })
    }
  },
)

it('tells the homes of every sale, each of its own shop', async () => {
  const port = await freePort()
  const [first, second] = [
    await openTestShop({ orderMailPort: port }),
    await openTestShop({ orderMailPort: port, brokerPort: 0 }),
  ]
  // The homes register their clean-up with onScopeDispose, which needs a scope around them outside
  // a component.
  const screens = effectScope()
  const homeOf = ({ url }: TestShop) => {
    // A home reads its own shop's address once, while it is set up, so this has to be changed
    // before each one.
    serverInUse.details = { kassaroServerUrl: url } as never
    return screens.run(() => iHomeCntrlr(createScope(rootState)))!
  }
  // Has to stand before the homes are made: they connect at once.
  rootState.KassaroSvc_ip = `http://127.0.0.1:${port}`
  const homes = [homeOf(first), homeOf(second)]
  const quantities = () => homes.map(({ salesSummary }) => salesSummary?.quantity_purchased)
  const address = computeUrl({
    endpoint: new URL(second.brokerUrl!).host,
    accessKey: 'KEY',
    secretKey: 'secret',
  })
  const away: string[] = []
  const phone = await openMqtt(address, 'phone', 3, {
    message: (_topic, text) => away.push(text),
    lost: () => {},
  })
  await phone.subscribe('fromKassaro/reports/todaysSalesummary')
  // Both homes have their first answer before anything is sold, so later numbers come from the
  // sales.
  await eventually(() => expect(quantities()).toEqual([0, 0]))

  // The sales go to the first shop, then twice to the second: the quantities run 1 and 0, 1 and 1,
  // 1 and 2.
  for (const [place, one] of [first, second, second].entries()) {
    // Browsers keep a login for the page's own shop.
    ;(globalThis as never as { happyDOM: { setURL(url: string): void } }).happyDOM.setURL(one.url)
    const till = visitor(one)
    await till.logIn('admin')
    await till.call('POST', 'sales/additemRestApi', { item: 2 })
    await till.call('POST', 'sales/quickSaleRestApi', { payment_type: 'Cash', amount_tendered: 59 })
    const sold = [
      [1, 0],
      [1, 1],
      [1, 2],
    ][place]
    await eventually(() => expect(quantities()).toEqual(sold))
  }
  // The phone of an owner who is away hears of the same two.
  await eventually(() => expect(away.at(-1)).toContain('"quantity_purchased":2'))
  // Ends the sockets before the servers close; otherwise they would keep trying to connect again.
  screens.stop()
  await Promise.all([first.close(), second.close()])
})
