import dayjs from 'dayjs'
import { rootState } from '@/state/rootState'
import { utilsSvc } from './utilsSvc'

interface Named {
  name: string
}

/** What an SMS template may name in capitals. */
export interface SmsValues {
  customer?: string
  amount?: string | number
  appointmentDate?: string | Date
  saleId?: string | number
}

/** A prepared item with its bill of materials; the items folder declares its fields. */
export interface BomRecord {}

let selectedBom: BomRecord | undefined
let selectedBomList: BomRecord[] | null = null

/** Small look-ups and list helpers that many screens share. */
export const COMMONFUNC = {
  validateEmp: <Employee extends Named>(name: string, employees: Employee[]): Employee[] =>
    employees.filter((employee) => employee.name === name),

  /** From the list of bills of materials to their editor, which must not change the stored item. */
  setSelectedBom: (bom: BomRecord): void => void (selectedBom = utilsSvc.clone(bom)),
  getSelectedBom: () => selectedBom,

  /** From the list of bills of materials, or of plans, to the production plan; null clears it. */
  setSelectedBomListForPP: (boms: BomRecord[] | null): void => void (selectedBomList = boms),
  getSelectedBomListForPP: () => selectedBomList,

  /** One pass, so that a customer called "DATE" keeps the name. */
  getSMSMessage(template: string, { customer, amount, appointmentDate, saleId }: SmsValues): string {
    const { dateTime, ownersInfo } = rootState.mergedConfigurationsData ?? {}
    const words: Record<string, unknown> = {
      CUSTOMER: customer,
      AMOUNT: amount,
      DATE: appointmentDate && dayjs(appointmentDate).format(`${dateTime?.dateformat} HH:mm`),
      SALEID: saleId,
      COMPANY: ownersInfo?.company,
    }
    return template.replace(/\b(CUSTOMER|AMOUNT|DATE|SALEID|COMPANY)\b/g, (word) => String(words[word] ?? ''))
  },
}
