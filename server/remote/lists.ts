/*
 * Maps the paths that an owner's phone may ask for to functions that read the shop's documents.
 * Each function picks out a few fields, so whatever is not named here stays in the shop. Entries
 * marked as deleted are dropped from gift cards and items.
 */
import type { Item, ItemKit } from '@/documents/item'
import type { LoyaltyCard } from '@/documents/loyalty'
import type { Employee, Person } from '@/documents/person'
import type { Inventory } from '@/documents/stock'
import type { Shop } from '../data'
import { everybodyIn } from '../rest/people'

/**
 * Builds a comparison for sort. nameOf has to give a string for every entry, as localeCompare is
 * called on it.
 */
const byText = (nameOf: (entry: any) => string) => (one: unknown, other: unknown) =>
  nameOf(one).localeCompare(nameOf(other))

const contact = ({ first_name, last_name, phone_number, email }: Partial<Person>) => ({
  first_name,
  last_name,
  phone_number,
  email,
})

/** What an owner's phone shows of the shop's registers, and no more of them. */
export const remoteLists: Record<string, (shop: Shop) => Promise<object[]>> = {
  'CustomersRestApiCntrlr/getCustomersRestApi': async (shop) =>
    (await everybodyIn(shop, 'customer'))
      .sort(byText(({ first_name }) => first_name))
      .map((person) => ({ ...contact(person), person_id: person.person_id })),

  'EmployeesRestApiCntrlr/getEmployees': async ({ users }) =>
    (await users.all<Employee>('org.couchdb.user:')).map((employee) => ({
      employee_info: contact(employee),
    })),

  'GiftCardsRestApiCntrlr/getGiftCardsRestApi': async ({ maindb }) =>
    (await maindb.all<LoyaltyCard>('customersLoyality_'))
      .filter(({ deleted }) => deleted !== '1')
      .map(({ customersLoyality_number, first_name, value }) => ({
        customersLoyality_number,
        first_name,
        value,
      })),

  'ItemKitsRestApiCntrlr/getitemKitsRestApi': async ({ maindb }) =>
    (await maindb.all<ItemKit>('itemkit_')).map(({ item_kit }) => ({ item_kit })),

  // Stock and items are separate documents, so both are read and then joined.
  async 'ItemsRestApiCntrlr/getItemsRestApi'({ maindb }) {
    const inventories = await maindb.all<Inventory>('inventory_')
    // The ids differ only in their first word: 'inventory_3' becomes 'item_3', the key under which
    // the item looks up its quantity.
    const stocks = new Map(
      inventories.map(({ _id, quantity }) => [_id.replace('inventory', 'item'), quantity]),
    )
    // An item without an inventory shows 0. The price is that of its first batch, or 0 if it has
    // none.
    return (await maindb.all<Item>('item_'))
      .filter(({ deleted }) => deleted !== '1')
      .map(({ _id, info: { name, ItemType }, batches }) => ({
        name,
        ItemType,
        quantity: stocks.get(_id) ?? 0,
        unit_price: Object.values(batches)[0]?.sellingPrice ?? 0,
      }))
      .sort(byText(({ name }) => name))
  },

  'SuppliersRestApiCntrlr/getSuppliersRestApi': async (shop) =>
    (await everybodyIn(shop, 'supplier')).sort(byText(({ company_name }) => company_name)).map((person) => ({
      company_name: person.company_name,
      ...contact(person),
      person_id: person.person_id,
    })),
}
