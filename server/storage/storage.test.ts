// @vitest-environment node
import { ClassicLevel } from 'classic-level'
import { existsSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { io } from 'socket.io-client'
import { expect, it, vi } from 'vitest'
import type { Lookup } from './lookup'
import { readSettings, settingsId } from '../settings'
import type { Storage } from './storage'
import { openTestShop, visitor } from '../testing'
import { useShopData } from './useShopData'

/**
 * Puts the storage through work that fails, writes that fail and restarts, and checks what is left
 * of the shop. What was saved is read again after `close` and `open`, when it has to come from the
 * disk. Each `open` puts a new storage into `data`, so a copy of the variable would still point to
 * the closed one. The test of receipts and messages opens a whole shop of its own.
 */
let data: Storage
const { folder, open } = useShopData((opened) => (data = opened))
/**
 * With `deleted` '1' the document is still stored, but `Index` gives it no keys.
 */
const rack = (_id: string, name: string, deleted?: string) => ({ _id, name, deleted })

it('writes what a piece of work saves as a whole, in all databases, or not at all', async () => {
  const failing = data.alone(async () => {
    data.maindb.save(rack('rack_a', 'Half'))
    data.maindb.remove('item_1')
    data.coredb.save(rack('form_1', 'Half'))
    await data.registers.setPassword('new', 'secret')
    // Numbers count up within the work, yet both are given back when it fails: the next work gets
    // 1 again.
    expect([data.registers.nextNumber('test'), data.registers.nextNumber('test')]).toEqual([1, 2])
    expect(await data.maindb.get('rack_a')).toMatchObject({ name: 'Half' })
    expect(await data.maindb.all('rack_a')).toHaveLength(1)
    expect(await data.maindb.get('item_1')).toBeUndefined()
    // Thrown after all the saving, so `writeDown` is never reached and the parts forget what they
    // held.
    throw new Error('refused')
  })
  await expect(failing).rejects.toThrow('refused')

  await data.alone(async () => {
    expect(await data.maindb.get('item_1')).toBeDefined()
    expect(await data.maindb.get('rack_a')).toBeUndefined()
    expect(await data.coredb.get('form_1')).toBeUndefined()
    expect(await data.registers.prove('new', 'secret')).toBeUndefined()
    data.maindb.save(rack('rack_a', `Whole ${data.registers.nextNumber('test')}`))
  })
  await data.close()
  await open()
  expect(await data.maindb.get('rack_a')).toMatchObject({ name: 'Whole 1' })
  expect(await data.alone(() => data.registers.nextNumber('test'))).toBe(2)
})

it('saves nothing after a write that failed, until the next start', async () => {
  const save = (name: string) => data.alone(() => data.maindb.save(rack(`rack_${name}`, name)))
  await save('before')
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Fails a single time: the later refusals come from the `failure` that `Storage` remembers. Of
  // the message, only what follows the last ': ' gets into the refusal.
  vi.spyOn(data.level, 'batch').mockImplementationOnce(() => {
    throw new Error('IO error: 7.log: No space left on device')
  })
  const refusal = 'Nothing can be saved until the shop server is started again (No space left on device)'
  await expect(save('lost')).rejects.toThrow(refusal)
  await expect(save('later')).rejects.toThrow(refusal)
  // A checkpoint is put without `alone`, and has to be refused as well.
  await expect(data.maindb.putCheckpoint('_local/till', '{}')).rejects.toThrow(refusal)
  expect(await data.maindb.get('rack_later')).toBeUndefined()

  await data.close()
  await open()
  expect(await data.maindb.get('rack_before')).toBeDefined()
  await save('later')
  expect(await data.maindb.get('rack_later')).toBeDefined()
})

it('lets nothing leave the shop, and no cart be emptied, by what could not be written', async () => {
  const shop = await openTestShop()
  const printer = io(shop.url)
  const printed = vi.fn()
  printer.on('printSalesReceipt', printed)
  // A receipt printed before the socket is connected would be missed.
  await new Promise((resolve) => printer.on('connect', () => resolve(undefined)))
  const { call } = visitor(shop)
  await call('POST', 'login/loginRestApi', { name: 'admin', password: 'admin123', clientType: 'MobileApp' })
  const message = { To: '9876543210', Msg: 'Thank you', request_id: 'one' }
  const sell = async () => {
    const { body } = await call('POST', 'sales/additemRestApi', { item: 3 })
    const cash = { payment_type: 'Cash', amount_tendered: body.total, print_after_sale: true }
    return call('POST', 'sales/quickSaleRestApi', cash)
  }
  try {
    await sell()
    await vi.waitFor(() => expect(printed).toHaveBeenCalledOnce())
    vi.spyOn(console, 'error').mockImplementation(() => {})
    // Set on the prototype, it strikes whichever database writes next, here that of the second
    // sale. The text message is refused afterwards without another fault.
    vi.spyOn(ClassicLevel.prototype, 'batch').mockImplementationOnce(() => {
      throw new Error('IO error: 7.log: No space left on device')
    })
    expect(await sell()).toMatchObject({ status: 503 })
    expect(await call('PUT', 'common/sendSMS', message)).toMatchObject({ status: 503 })
    expect(await call('GET', 'sales/getSalesRestApi')).toMatchObject({ body: { cart: [{ item_id: 3 }] } })
    // Whatever was printed would have come before this.
    await call('GET', 'sales/printReceiptApi', { saleid: '1' })
    await vi.waitFor(() => expect(printed).toHaveBeenCalledTimes(2))
    // A receipt of the failed sale could also be the second call, so the number decides: the
    // pattern takes an id that ends in a separate 1, not in 11.
    expect(printed.mock.lastCall).toMatchObject([{ sale_id: expect.stringMatching(/\b1$/) }])
    expect(existsSync(join(shop.folder, 'outbox'))).toBe(false)
  } finally {
    printer.close()
    await shop.close()
  }
})

it('takes private notes of an earlier version out of what every device copies', async () => {
  const note = { _id: 'notepad_ravi', notes: 'Call the bank' }
  await data.alone(() => data.coredb.save(note))
  await data.close()
  await open()
  expect(await data.notes.get('notepad_ravi')).toMatchObject(note)
  expect(await data.coredb.get('notepad_ravi')).toBeUndefined()
})

it('finds documents by what they hold, as they stand', async () => {
  const byName: Lookup<{ name: string }> = { type: 'rack_', keysOf: ({ name }) => [name] }
  const found = async (name: string) => (await data.maindb.find(byName, name)).map(({ _id }) => _id)
  await data.alone(async () => {
    data.maindb.save(rack('rack_a', 'Cold'), rack('rack_b', 'Warm'))
    // Asked before the work is written: a look-up also sees what the present work has saved.
    expect(await found('Cold')).toEqual(['rack_a'])
  })
  await data.alone(async () => {
    // rack_a moves from 'Cold' to 'Warm', behind rack_b, which was there first. rack_c is called
    // 'Cold' but is deleted, so nothing is found under that name.
    data.maindb.save(rack('rack_a', 'Warm'), rack('rack_c', 'Cold', '1'))
    expect([await found('Cold'), await found('Warm')]).toEqual([[], ['rack_b', 'rack_a']])
  })
  await data.alone(() => data.maindb.remove('rack_b'))
  expect([await found('Cold'), await found('Warm')]).toEqual([[], ['rack_a']])
})

it('takes over a shop of an earlier version, but never without its file', async () => {
  const { serialNumber, replication, kept } = data.registers
  const settings = await readSettings(data)
  settings.ownersInfo.emailPassword = 'secret'
  // As it was: the registers in a file, the mailbox's password in the settings.
  await data.alone(() => data.coredb.save({ ...settings, _id: settingsId }))
  // Without this key `isMissing` is true at the next opening, which then asks for the file.
  await data.level.del('registers')
  await data.close()

  const path = join(folder, 'shop.json')
  await expect(open()).rejects.toThrow(`${path} is missing or damaged`)
  // An empty file is not JSON, so it is refused like a missing one.
  writeFileSync(path, '')
  await expect(open()).rejects.toThrow(`${path} is missing or damaged`)

  writeFileSync(path, JSON.stringify({ serialNumber, replication, ...kept }))
  await open()
  expect(data.registers.serialNumber).toBe(serialNumber)
  expect(await data.registers.prove('admin', 'admin123')).toBeDefined()
  expect(data.registers.mailboxPassword).toBe('secret')
  expect((await readSettings(data)).ownersInfo.emailPassword).toBe('')
  await data.close()
  // The file is deleted once it is taken over, so this opening succeeds only with the registers in
  // the database.
  await open()
})
