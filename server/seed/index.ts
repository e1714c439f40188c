import { defaultSettings } from '@/settings/defaultSettings'
import type { AppType } from '../appTypes'
import { profiles } from '../permissions'
import type { Doc } from '../store'
import { designDocuments } from './designDocuments'
import { stateCodes } from './stateCodes'

export interface StartingShop {
  maindb: Doc[]
  coredb: Doc[]
  users: Doc[]
  passwords: Record<string, string>
  lastNumbers: Record<string, number>
}

/** The one login that everybody who starts the practice server may know. */
export const demoLogins = { admin: 'admin123', ravi: 'ravi123' }

const templateTypes = ['birthday', 'anniversary', 'bbc', 'custom']

export function startingShop(appType: AppType): StartingShop {
  const maindb: Doc[] = [
    { _id: 'unit_1', id: 1, name: 'pcs' },
    ...templateTypes.map((name, index) => ({ _id: `ct_${index + 1}`, name, templates: [] })),
    { _id: 'loyalty' },
  ] as Doc[]
  return {
    maindb: [...designDocuments.maindb, ...maindb],
    coredb: [...designDocuments.coredb, settings(), stateCodes],
    users: [...designDocuments.users, ...employees(appType)],
    passwords: demoLogins,
    lastNumbers: lastNumbers(maindb),
  }
}

const settings = () => ({
  ...defaultSettings(),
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
  locationName: { desc: '', value: 'High Street' },
  ownersInfo: { ...defaultSettings().ownersInfo, company: 'Main shop', state: 'Karnataka' },
})

const employees = (appType: AppType) => [
  {
    _id: 'org.couchdb.user:admin',
    type: 'user',
    name: 'admin',
    username: 'admin',
    APP_TYPE: appType,
    profile: 'adminProfile',
    roles: [JSON.stringify(profiles.adminProfile)],
    person_id: '1',
    first_name: 'Admin',
    last_name: '',
    passwordHasToBeChanged: false,
    isSecurityQuestAnswered: true,
    securityQuestion1: {},
    securityQuestion2: {},
  },
  {
    _id: 'org.couchdb.user:ravi',
    type: 'user',
    name: 'ravi',
    APP_TYPE: appType,
    profile: '',
    roles: [JSON.stringify(profiles.salesProfile)],
    person_id: '2',
    first_name: 'Ravi',
    last_name: 'Kumar',
    gender: '0',
    email: '',
    phone_number: '9800000001',
  },
]

function lastNumbers(docs: Doc[]): Record<string, number> {
  const last: Record<string, number> = {}
  for (const { _id } of docs) {
    const [type = '', number] = _id.split('_')
    if (Number(number) > 0) last[type] = Math.max(last[type] ?? 0, Number(number))
  }
  return last
}
