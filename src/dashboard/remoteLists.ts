/*
 * Describes, by navigation state, the lists that come from the shop server: the texts of the
 * screen, the path to ask for, and a `row` function that turns one raw record into a row. The
 * records are untyped, so each `row` alone knows the field names of its own answer. The rows
 * depend on nothing but their record, except those of the items, which also look at
 * `rootState.appType`.
 */
import { fullName, type Person } from '@/documents/person'
import { moneyText } from '@/frame/writing/moneyText'
import type { StateName } from '@/frame/navigation/navigationStates'
import { rootState } from '@/state/rootState'

/** One record as its row shows it; without a name it is not shown at all. */
export interface RemoteRow {
  name?: string
  about?: string
  /** At the end of the row. */
  figure?: string
}

export interface RemoteList {
  title: string
  placeholder: string
  /** What the shop server knows it by. */
  path: string
  row(record: any): RemoteRow
}

/**
 * Drops empty and missing parts, so a person with only an email gets no leading comma.
 */
const joined = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(', ')

const personRow = (person: Partial<Person>): RemoteRow => ({
  name: fullName(person),
  about: joined(person.phone_number, person.email),
})

export const remoteLists: Partial<Record<StateName, RemoteList>> = {
  'app.iotCustomers': {
    title: 'iCustomers',
    placeholder: 'Search Customers',
    path: 'CustomersRestApiCntrlr/getCustomersRestApi',
    row: personRow,
  },
  'app.iotEmployees': {
    title: 'Employees',
    placeholder: 'Search Employee',
    path: 'EmployeesRestApiCntrlr/getEmployees',
    row: ({ employee_info = {} }) => personRow(employee_info),
  },
  'app.iotGiftCards': {
    title: 'customersLoyality',
    placeholder: 'Search Items',
    path: 'GiftCardsRestApiCntrlr/getGiftCardsRestApi',
    // Without a card number there is no name and so no row, even if a first name came along.
    row: ({ customersLoyality_number: number, first_name, value }) => ({
      name: number && (first_name || String(number)),
      about: `Card_No: ${number}`,
      figure: value && String(value),
    }),
  },
  'app.iotItemKits': {
    title: 'ItemKits',
    placeholder: 'Search Items',
    path: 'ItemKitsRestApiCntrlr/getitemKitsRestApi',
    row: ({ item_kit: { name, description, itemKit_price } = {} as any }) => ({
      name,
      about: description,
      figure: itemKit_price && moneyText(itemKit_price),
    }),
  },
  'app.iotItems': {
    title: 'Items',
    placeholder: 'Search Items',
    path: 'ItemsRestApiCntrlr/getItemsRestApi',
    // A missing quantity reads "Stock: 0", but a prepared item in a restaurant shows no stock at
    // all.
    row: ({ name, quantity = 0, unit_price, ItemType }) => ({
      name,
      about:
        rootState.appType === 'restaurant' && ItemType === 'Prepared'
          ? 'Prepared Item'
          : `Stock: ${quantity}`,
      figure: moneyText(Number(unit_price)),
    }),
  },
  'app.iotSuppliers': {
    title: 'iSuppliers',
    placeholder: 'Search Customers',
    path: 'SuppliersRestApiCntrlr/getSuppliersRestApi',
    // What is left of the record after these three fields goes to `fullName` as the person.
    row: ({ company_name, phone_number, email, ...person }) => ({
      name: company_name,
      about: joined(fullName(person), phone_number, email),
    }),
  },
}
