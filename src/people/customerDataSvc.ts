import { computed, ref } from 'vue'
import { configDataSvc } from '@/api/configDataSvc'
import { customersServerApis, type DeleteRequest, type SaveReply } from '@/api/customersServerApis'
import type { DocumentChange } from '@/databases/documentFeed'
import {
  applyChange,
  createLiveCollection,
  documentOf,
  emptyCollection,
  type CollectionItem,
  type LiveCollection,
} from '@/databases/liveCollection'
import { pouchChangesEventHelper } from '@/databases/pouchChangesEventHelper'
import {
  addressFields,
  fullName,
  type AnyPerson,
  type Customer,
  type Doctor,
  type Person,
} from '@/documents/person'
import type { StoredDocument } from '@/documents/storedDocument'
import { recordSearch } from '@/frame/finding/recordSearch'
import { searchTextOf } from '@/frame/finding/searchFilter'
import { accountComplaint, byFullName, emptyForNull } from './personRules'

type CustomerListener = (customers: CollectionItem<Customer>[]) => void

const customers = createLiveCollection<Customer>()
const doctors = createLiveCollection<Doctor>()

/** What customers have been tagged with so far. */
const tags = ref<string[]>([])

const customersByName = computed(() => byFullName(customers.collection))
const doctorsByName = computed(() => byFullName(doctors.collection))

const customersByPhone = computed(() => {
  const holders = new Map<string, CollectionItem<Customer>[]>()
  for (const customer of customers.collection) {
    const { phone_number } = customer
    if (!phone_number) continue
    const others = holders.get(String(phone_number))
    if (others) others.push(customer)
    else holders.set(String(phone_number), [customer])
  }
  return holders
})

const quietTime = 1000
let listener: CustomerListener | undefined
let timer: ReturnType<typeof setTimeout> | undefined

/** Once after a burst of changes. */
function changed(): void {
  clearTimeout(timer)
  timer = setTimeout(() => {
    tellListener()
    // The register opens in order, and its search answers the first key press at once.
    void recordSearch(searchTextOf).prepare(customersByName.value)
  }, quietTime)
}

/** One that fails is not called again. */
function tellListener(): void {
  try {
    listener?.(customers.collection)
  } catch {
    listener = undefined
  }
}

const fieldsOfText = ['person_id', 'account_number', 'company_name', ...addressFields] as const

type Sent = Partial<AnyPerson>

function validateCustomerB4CreateOrUpdate(person: Sent): Sent {
  if (person.loyalty === null) person.loyalty = 0
  return emptyForNull(person, fieldsOfText)
}

/** The customers of the shop and, in pharmacies, the doctors who prescribe. */
export const customerDataSvc = {
  getAllCustomers: () => customers.collection,
  getAllDoctors: () => doctors.collection,
  /** In the order of their first names. */
  getCustomersByName: () => customersByName.value,
  getDoctorsByName: () => doctorsByName.value,

  getCustomerTags: () => tags.value,

  getCustomerById: (id: string) => documentOf(customers, `customer_${id}`),
  /** None for nobody, and for a customer who is gone. */
  getCustomerName(id: string | null | undefined): string | undefined {
    const customer = id ? customerDataSvc.getCustomerById(id) : undefined
    return customer && fullName(customer)
  },
  getDoctorById: (id: string) => documentOf(doctors, `doctor_${id}`),
  /** By document id. */
  getFullCustomerDoc: (id: string) => documentOf(customers, id),
  /** All who have exactly this number; nobody has an empty one. */
  getCustomersByPhone: (phone: string | number): readonly CollectionItem<Customer>[] =>
    customersByPhone.value.get(String(phone)) ?? [],
  /** What a form says at a phone number that belongs to somebody else. */
  phoneComplaint({ phone_number, person_id }: Partial<Person>): string {
    const [holder] = phone_number ? customerDataSvc.getCustomersByPhone(phone_number) : []
    if (!holder || holder.person_id === person_id) return ''
    return 'This phone number already exists, Enter different number.'
  },
  /** What a form says at a bank account that belongs to somebody else. */
  accountComplaint: (customer: Partial<Person>): string => accountComplaint(customer, customers.collection),
  /** By the number in the companion app. */
  getCustomerByNuvikNumber: (number: string | number) =>
    customers.collection.find(({ nuvikId }) => String(nuvikId ?? '') === String(number)),

  /**
   * For callers to come: called at once, then after changes of customers or doctors, when they have been quiet for a
   * second.
   */
  getCustomersWithCallBack(callback: CustomerListener): void {
    listener = callback
    callback(customers.collection)
  },

  /** For callers to come: what the server says a customer consists of. */
  getCustomerElementJson: async () => configDataSvc.getKassaroElement('CustomerElements'),
  /** The empty record: copy it before filling it in. */
  getCustomerStruct: (): Customer =>
    (configDataSvc.getKassaroElement('CustomerElements') as { CustStructur: Customer }).CustStructur,
  getdeleteCustomerJson: (): DeleteRequest => ({ person_id: '' }),

  createCustomer: (customer: Sent): Promise<SaveReply> =>
    customersServerApis.createCustomerApi({ customer: validateCustomerB4CreateOrUpdate(customer) }),
  updateCustomer: (customer: Sent): Promise<SaveReply> =>
    customersServerApis.updateCustomerApi({ customer: validateCustomerB4CreateOrUpdate(customer) }),
  deleteCustomer: (customer: DeleteRequest) => customersServerApis.deleteCustomerApi({ customer }),

  /** For callers to come: customers from the file that lies on the server. */
  async importCustomers(): Promise<string> {
    await customersServerApis.importCustomerApi()
    return 'Customer Imported'
  },
  async saveNotepad(note: object): Promise<string> {
    await customersServerApis.addNoteApi(note)
    return 'adding notes'
  },
}

export function startCustomerDataSvc(): void {
  const follow = <Person extends Customer | Doctor>(docType: string, people: LiveCollection<Person>) =>
    pouchChangesEventHelper.listenToPouchDbChangesEvents2<Person>({
      dbSufix: 'maindb',
      docType,
      handlePouchChangesEvent(change: DocumentChange<Person>) {
        applyChange(change, people)
        changed()
      },
      forgetDocuments: () => emptyCollection(people),
    })
  follow('doctor', doctors)
  follow('customer', customers)
  pouchChangesEventHelper.listenToPouchDbChangesEvents<StoredDocument & { tags?: string[] }>({
    dbSufix: 'maindb',
    doc_ids: ['customer_tags'],
    handlePouchChangesEvent: ({ doc }) => (tags.value = doc.tags ?? []),
    forgetDocuments: () => (tags.value = []),
  })
}
