/*
 * Builds the documents, logins and counters that a shop of a given kind starts with, either bare
 * or with two months of invented trade. The invented past is gathered in one Books: masters first,
 * then people, goods, trade and the extras of the kind, with later steps drawing on what earlier
 * ones added. One nextNumber closure gives out ids along the way, and its counters leave as part
 * of lastNumbers so that numbering can go on from there. Both kinds of start share
 * startingSettings, which lays the shop's values over the defaults.
 */
import { defaultSettings } from '@/documents/defaultSettings'
import { appTypeOf, type ShopKind } from '../appTypes'
import { Books, type Seller } from '../books/books'
import { settingsId } from '../settings'
import type { Doc } from '../storage/store'
import { catalogues } from './catalogues'
import { addCustomerWork, feedbackForms, templateTypes } from './customerWork'
import { designDocuments } from './designDocuments'
import { addDiningRoom } from './diningRoom'
import { administrator, salesPerson } from './employees'
import { addExampleShop } from './exampleShop'
import { addMasters } from './masters'
import { randomFrom } from './random'
import { Simulation, startOfDay } from './simulation'
import { places } from './places'
import { addAppointments, appointmentSms, stylists } from './salon'
import { stateCodes } from './stateCodes'
import { addTrackedGoods } from './trackedGoods'

/**
 * Documents are grouped by the database they go to. passwords is keyed by user name, lastNumbers
 * by the part of an _id before the underscore or by a counter's own name, such as person.
 */
export interface StartingShop {
  maindb: Doc[]
  coredb: Doc[]
  users: Doc[]
  passwords: Record<string, string>
  /** Document type to the last number given. */
  lastNumbers: Record<string, number>
}

/** The logins that everybody who starts the practice server may know. */
export const demoLogins = { admin: 'admin123', ravi: 'ravi123' }

/**
 * Ravi stands here twice because a seller is picked with equal chance per entry, so he gets about
 * two thirds of the trade. The first entry is also the fixed seller of the salon's bills.
 */
export const sellers: Seller[] = [
  { name: 'ravi', displayName: 'Ravi Kumar' },
  { name: 'ravi', displayName: 'Ravi Kumar' },
  { name: 'admin', displayName: 'Admin' },
]

const day = 86_400_000

/** What a shop has before its owner has set up anything. */
export function emptyShop(kind: ShopKind): StartingShop {
  const appType = appTypeOf(kind)
  const { admin } = demoLogins
  const settings = startingSettings('My shop', kind)
  // Blanks the example address and tax details but leaves company as 'My shop'. startingSettings
  // builds a new ownersInfo on each call, so the practice shop keeps its own.
  Object.assign(settings.ownersInfo, { address: '', phone: '', email: '', gstin: '', state: '' })
  // Whatever names no unit is counted in pieces.
  const pieces = { _id: 'unit_1', id: 1, name: 'pcs' }
  // These counters are written by hand and have to match the documents above them: one unit, one
  // administrator, and a ct number for each template type.
  return {
    maindb: [...designDocuments.maindb, { _id: 'loyalty' }, pieces, ...templateTypes],
    coredb: [...designDocuments.coredb, settings, stateCodes],
    users: [...designDocuments.users, administrator(appType)],
    passwords: { admin },
    lastNumbers: { ct: templateTypes.length, unit: 1, person: 0, item: 0, employee: 1 },
  }
}

/** What a new shop has: a small believable past of two months, up to yesterday. */
export function startingShop(kind: ShopKind, now = Date.now()): StartingShop {
  const appType = appTypeOf(kind)
  const books = new Books()
  const numbers = { person: 0, item: 0 } as Record<string, number>
  // A type without a counter starts at 1. The simulation and the extras share this closure, so
  // their ids for one type cannot collide.
  const nextNumber = (type: string) => (numbers[type] = (numbers[type] ?? 0) + 1)
  const catalogue = catalogues[kind]
  const today = startOfDay(now)
  // Goods and customers date from two days before the first trade, which starts 60 days back, so
  // stock is there before anything is sold.
  const opening = today - 62 * day

  addMasters(books, catalogue)
  // Has to follow addMasters, because the constructor reads the unit ids out of the books. The
  // fixed seed makes each start draw the same sequence.
  const simulation = new Simulation(appType, books, catalogue, randomFrom(1), nextNumber, sellers)
  if (appType === 'pharmacy') {
    // The simulation was there before and leaves these alone: their figures are known.
    addExampleShop(books)
    // Moves the counters past the ids that the example shop uses. The first simulated person
    // becomes number 5, the first item 4 and the first sale 13.
    Object.assign(numbers, {
      person: 4,
      item: 3,
      itemkit: 3,
      sale: 12,
      saleReturn: 1,
      receiving: 1,
      receivingReturn: 1,
    })
    for (let count = 0; count < 12; count++) simulation.addDoctor()
  }
  // Suppliers come before the goods, since addItem picks each item's supplier from those already
  // there.
  for (let count = 0; count < 8; count++) simulation.addSupplier()
  for (let count = 0; count < 160; count++) simulation.addCustomer(opening)
  const goods = catalogue.categories.flatMap(({ items }) => Object.keys(items))
  // One call for each product of the catalogue. The item ids are consecutive, so their remainders
  // by goods.length reach each product exactly once.
  for (let count = 0; count < goods.length; count++) simulation.addItem(opening)
  if (kind === 'retail') addTrackedGoods(books, nextNumber, sellers[0]!, opening)
  books.add(...(places[appType] ?? []))
  // In a salon, plain trade stops 28 days before today, where the appointments begin and bring
  // their own bills. Both draw sale numbers from the same counter, so the later bills carry the
  // higher numbers.
  if (kind === 'salon') {
    simulation.trade(today - 60 * day, today - 28 * day, 300, 24)
    addAppointments(books, randomFrom(2), nextNumber, sellers[0]!, today)
  } else simulation.trade(today - 60 * day, today, 800, 24)
  const settings = startingSettings(catalogue.company, kind)
  if (appType === 'restaurant') addDiningRoom(books, settings, nextNumber, now)
  addCustomerWork(books, now)

  const ravi = {
    name: 'ravi',
    person_id: '2',
    first_name: 'Ravi',
    last_name: 'Kumar',
    phone_number: '9800000001',
  }
  const others = kind === 'salon' ? stylists : []
  // Stylists get person_id 3 to 6, after Ravi's 2. With six employees the employee counter becomes
  // 6, the highest id given.
  const employees = [
    administrator(appType),
    salesPerson(appType, ravi),
    ...others.map((stylist, index) => salesPerson(appType, { ...stylist, person_id: String(index + 3) })),
  ]
  // Read only after the last addition to the books. The list is kept apart from the design
  // documents because lastNumbers scans it for ids.
  const maindb: Doc[] = [{ _id: 'loyalty' }, ...books.changes()]
  return {
    maindb: [...designDocuments.maindb, ...maindb],
    coredb: [...designDocuments.coredb, settings, stateCodes, ...feedbackForms],
    users: [...designDocuments.users, ...employees],
    passwords: demoLogins,
    lastNumbers: { ...lastNumbers([...maindb, ...feedbackForms]), ...numbers, employee: employees.length },
  }
}

const priceLabel = {
  data: [
    { key: 'name', label: 'Name' },
    { key: 'barcodeImage', label: 'Barcode' },
    { key: 'barcode', label: 'Code' },
    { key: 'mrp', label: 'MRP' },
  ],
}

function startingSettings(company: string, kind: ShopKind) {
  const settings = defaultSettings()
  // Nested groups are spread one by one, as replacing a whole group would lose its other defaults.
  // Spreading false adds nothing, so other kinds of shop keep enableSMS as it was.
  return {
    ...settings,
    _id: settingsId,
    paymentTerms: { value: ['Cash', 'Cheque', 'Debit Card', 'Credit Card'] },
    defaultPaymantTerms: { defaultPayTerm: 'Cash' },
    invoiceCurrentCheckpoint: 1,
    invoiceDefaultCheckpoint: {
      value: 1,
      prefix: 'INV',
      sReturnPrefix: 'SR',
      recPrefix: 'REC ',
      recReturnPrefix: 'RECR ',
    },
    invoiceCheckpointValue: [],
    enableSMS: { ...settings.enableSMS, ...(kind === 'salon' && appointmentSms) },
    locationName: { ...settings.locationName, value: company },
    // An A4 bill of 20 lines keeps its signatures on the first page, and names stand on one line.
    invoiceSettings: {
      ...settings.invoiceSettings,
      signTopMargin: 10,
      companyHeadWidth: 80,
      customerHeadWidth: 60,
      showHSN: true,
      showBatchId: true,
      showExpiryDate: kind === 'pharmacy',
    },
    barcode: { ...settings.barcode, enable: true, currentDesign: 0, designs: [priceLabel] },
    ownersInfo: {
      ...settings.ownersInfo,
      company,
      address: '12, High Street, Mysuru',
      phone: '08212400000',
      email: 'shop@example.com',
      gstin: '29ABCDE1234F2Z4',
      state: 'Karnataka',
    },
  }
}

/**
 * Finds the highest number for each id prefix: unit_1 and unit_3 give { unit: 3 }. This covers
 * masters that never went through nextNumber; where both know a type, the caller lets the live
 * counter win.
 */
function lastNumbers(docs: Doc[]): Record<string, number> {
  const last: Record<string, number> = {}
  for (const { _id } of docs) {
    // An id without a number, such as 'loyalty', gives NaN here, fails the test below and is left
    // out.
    const [type = '', number] = _id.split('_')
    if (Number(number) > 0) last[type] = Math.max(last[type] ?? 0, Number(number))
  }
  return last
}
