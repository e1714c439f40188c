/*
 * Fills a shop with made-up data, empties it again, and hands out logins for trying it. The makers
 * read amounts from a form through count(), which bounds them, and then drive one simulation that
 * adds suppliers, customers and items or trades over a span of time. Employees are no part of the
 * simulation: they are added after it, numbered by the shop's employee counter.
 */
import { randomBytes } from 'node:crypto'
import { resetData } from '../storage/openData'
import { Refusal } from '../failures'
import { salesPerson } from '../seed/employees'
import { familyNames, mensNames, womensNames } from '../seed/names'
import { simulate } from '../seed/simulate'
import type { Shop } from '../data'
import { profiles } from '../permissions'
import { endOldLogins } from './login'
import type { Handlers } from './request'
import { checkHasAll, checkMayDoAll } from './rights'

const day = 86_400_000
const mostAtOnce = 100_000

/** Fields of a form: numbers, texts of digits, null, or absent. */
type Counts = Record<string, unknown>

/**
 * Fractions are cut, so "12.7" gives 12. An absent field, null, an empty text or the number 0
 * gives ifAbsent.
 */
function count(counts: Counts, field: string, ifAbsent = 0): number {
  const value = Math.floor(Number(counts[field] || ifAbsent))
  // The condition is negated as a whole because NaN fails both comparisons: a text that is no
  // number is refused too.
  if (!(value >= 0 && value <= mostAtOnce)) throw new Refusal(`Please choose numbers up to ${mostAtOnce}`)
  return value
}

const repeat = (times: number, happen: () => void) => {
  for (let left = times; left > 0; left--) happen()
}

async function addEmployees(shop: Shop, times: number): Promise<void> {
  const first = [...womensNames, ...mensNames]
  const employees = Array.from({ length: times }, () => {
    // The number makes the username unique and walks through both name lists, starting over at
    // their ends. Number 7 with the first name Anna becomes "anna7".
    const number = shop.registers.nextNumber('employee')
    const first_name = first[number % first.length]!
    return salesPerson(shop.appType, {
      name: `${first_name.toLowerCase()}${number}`,
      person_id: String(number),
      first_name,
      last_name: familyNames[number % familyNames.length]!,
    })
  })
  shop.users.saveAll(employees)
}

export const demoApp: Handlers = {
  async 'demoApp/resetKassaroDbs'(request) {
    const { shop, user } = request
    // The check has to come first, since the next step discards the shop's data.
    checkMayDoAll(user, shop.appType)
    await resetData(shop, shop.kind)
    await endOldLogins(request)
    return { message: 'The shop begins again' }
  },

  async 'demoApp/runDataCreator'({ shop, params }) {
    const counts = params as Counts
    // Amounts are read before the simulation starts, so one that is too large is refused while
    // nothing has been made.
    const [items, customers, suppliers] = ['items', 'customers', 'suppliers'].map((field) =>
      count(counts, field),
    )
    const employees = count(counts, 'employees')
    await simulate(shop, shop.kind, (simulation) => {
      repeat(suppliers!, () => simulation.addSupplier())
      repeat(customers!, () => simulation.addCustomer(Date.now()))
      repeat(items!, () => simulation.addItem(Date.now()))
    })
    await addEmployees(shop, employees)
    return { message: 'Created' }
  },

  async 'demoApp/runTaxnsMaker'({ shop, params }) {
    const counts = params as Counts
    const [sales, purchases] = [count(counts, 'sales'), count(counts, 'receivings')]
    const [salesDays, purchaseDays] = [
      count(counts, 'salesDuration', 30),
      count(counts, 'receiveDuration', 30),
    ]
    const now = Date.now()
    await simulate(shop, shop.kind, (simulation) => {
      // Purchases and sales have separate spans that both end now; trade() takes the number of
      // sales before that of purchases. With 30 days, the span starts 30 × 86,400,000 ms ago.
      simulation.trade(now - purchaseDays * day, now, 0, purchases)
      simulation.trade(now - salesDays * day, now, sales, 0)
    })
    return { message: 'Created' }
  },

  async 'demoApp/runTimeMachine'({ shop, params }) {
    const counts = params as Counts
    // Months count 30 days and years 365: one year and two months are 425 days.
    const days =
      count(counts, 'years') * 365 +
      count(counts, 'months') * 30 +
      count(counts, 'weeks') * 7 +
      count(counts, 'days')
    const of = (field: string) => count(counts, field)
    // Bounds the work of a long span. 365 days with 250 sales, purchases and items a day make
    // 91,250 and pass; with 300 a day they make 109,500 and are refused.
    if (days * (of('salesTxnADay') + of('receiveTxnADay') + of('itemsAday')) > mostAtOnce) {
      throw new Refusal('This is too much time for so much trade')
    }
    await simulate(shop, shop.kind, (simulation) => {
      const start = Date.now() - days * day
      repeat(of('iSuppliers'), () => simulation.addSupplier())
      repeat(of('iCustomers'), () => simulation.addCustomer(start))
      repeat(of('iItems'), () => simulation.addItem(start))
      // The clock runs on during the simulation, so after the last day "today" lies slightly
      // before the present. Half a day of margin keeps that from starting another day: 3 days give
      // exactly 3 rounds, and 0 days give none.
      for (let today = start; today < Date.now() - day / 2; today += day) {
        repeat(of('suppliersAday'), () => simulation.addSupplier())
        repeat(of('customersAday'), () => simulation.addCustomer(today))
        repeat(of('itemsAday'), () => simulation.addItem(today))
        simulation.trade(today, today + day, of('salesTxnADay'), of('receiveTxnADay'))
      }
    })
    // Daily employees are added in one go: 2 at the start and 1 a day over 30 days make 32.
    await addEmployees(shop, of('iEmployees') + days * of('employeesAday'))
    return { message: 'Done' }
  },

  async 'demoApp/createDemoEmployee'({ shop, user }) {
    // Whoever makes this login must hold the rights of the sales profile, as the new employee
    // receives them.
    checkHasAll(user, profiles.salesProfile!, shop.appType)
    const number = shop.registers.nextNumber('employee')
    const [userName, password] = [`demo${number}`, randomBytes(6).toString('hex')]
    const names = { name: userName, first_name: 'Demo', last_name: String(number) }
    shop.users.save(salesPerson(shop.appType, { ...names, person_id: String(number) }))
    await shop.registers.setPassword(userName, password)
    // The password is drawn at random above, 12 hexadecimal digits, and this reply is where the
    // caller learns it.
    return { userName, password }
  },
}
