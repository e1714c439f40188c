import type { DateValue } from '@/frame/writing/shopDates'
import { endpoint, restClient } from './restClient'
import { salesServerApis, type SaleEditData } from './salesServerApis'

/** What a report is asked for. */
export interface ReportRequest {
  start_date?: DateValue
  end_date?: DateValue
  /** First and last moment of a named period, joined by "/". */
  Range?: string
  sale_type?: string
  rec_type?: string
  excel?: string | number
  /** Percent. */
  dis?: string
  /** `person_id` */
  selectedCustomer?: string
  employee?: object
}

/** Amounts as texts, with the currency. */
export type MoneyTexts = Partial<Record<'subtotal' | 'tax' | 'total' | 'cost' | 'profit', string>>

interface Head {
  title: string
  /** In the shop's date format. */
  start: string
  end: string
}

export interface SummaryResult extends Head {
  summary_data: MoneyTexts
  data: Record<string, string | number>[]
}

export interface SupplierChart extends Head {
  summary_data: MoneyTexts
  /** Labels and values in the same order. */
  suplabs: string[]
  supdata: number[]
}

export interface DetailedResult extends Head {
  details_data: object[]
  overall_summary_data: MoneyTexts & { taxes: Record<string, number> }
  /** Of sales. */
  summ_data?: Record<string, string | number>[]
  /** Of purchases and discounts. */
  summary_data?: Record<string, string | number>[]
}

/** An item whose stock has fallen to its reorder level. */
export interface LowStockRow {
  item_id?: number
  name: string
  quantity: number
  /** To be ordered. */
  receiving_quantity?: number
}

/** The header of a stored purchase, as far as it can be edited. */
export interface EditedPurchase {
  receiving_id: number | string
  receiving_time?: string
  invoice_number?: string
  supplier_id?: string
  employee_id?: string
  comment?: string
}

interface PurchaseChange extends Omit<EditedPurchase, 'receiving_id' | 'receiving_time'> {
  recv_id: number | string
  date?: string
  submit: 'Submit'
}

export interface PurchaseEditData {
  employees: SaleEditData['employees']
  my_info: EditedPurchase
  selected_supplier?: unknown
}

type Message = { message: string }

export interface ReportFileRequest extends ReportRequest {
  /** What it is about: "items", "customers", "sales" … */
  report: string
  /** Bill by bill, not in sums. */
  isDetailRep?: boolean
}

/** A report as it was when it was asked for. */
export interface ReportFile {
  id: number
  title: string
  /** In milliseconds. */
  time: number
  /** CSV */
  text: string
}

export type ReportFileHead = Omit<ReportFile, 'text'>

/** A row of the files from which customers and suppliers are imported. */
export type TallyPerson = Record<
  | 'first_name'
  | 'phone_number'
  | 'email'
  | 'gstin_number'
  | 'address_1'
  | 'address_2'
  | 'state_name'
  | 'pin_code',
  string
>

export interface TallyPeople {
  customers: TallyPerson[]
  suppliers: TallyPerson[]
}

const report = <Result = unknown>(key: string, operation: string) =>
  endpoint<ReportRequest | void, Result>('GET', `reports/${key}`, { operation, part: 'data' })

const { getSaleEditApi, saveEditSalesApi, deleteSalesApi } = salesServerApis

/** Reports as the shop server works them out, and the headers of stored sales and purchases. */
export const reportsServerApis = {
  ...restClient('text', {
    LowInventoryRep: report<{ data: LowStockRow[] }>('LowInventoryRestAPI', 'ploting LowInventoryRep'),
    InventorySumRep: report('InventorySumRestAPI', 'ploting InventorySumRep'),

    plotGraph: report('graphicalSummaryCategoriesGraphRestAPI', 'plotGraph'),
    CustomerRep: report('graphicalSummaryCustomerGraphRestAPI', 'ploting CustomerReport'),
    DiscountRep: report('graphicalSummaryDiscountGraphRestAPI', 'ploting DiscountRep'),
    EmployeeRep: report('graphicalSummaryEmployeeGraphRestAPI', 'ploting EmployeeRep'),
    ItemRep: report('graphicalSummaryItemGraphRestAPI', 'ploting ItemRep'),
    PaymentRep: report('graphicalSummaryPaymentGraphRestAPI', 'ploting PaymentRep'),
    SaleRep: report('graphicalSummarySaleGraphRestAPI', 'ploting SaleRep'),
    SupRep: report<SupplierChart>('graphicalSummarySupGraphRestAPI', 'ploting SupRep'),
    TaxRep: report('graphicalSummaryTaxGraphRestAPI', 'ploting TaxRep'),

    CatSumRep: report<SummaryResult>('SummaryCategoryRestAPI', 'ploting CatSumRep'),
    CustSumRep: report<SummaryResult>('SummaryCustomerRestAPI', 'ploting CustSumRep'),
    DisSumRep: report<SummaryResult>('SummaryDiscountRestAPI', 'ploting DisSumRep'),
    EmpSumRep: report<SummaryResult>('SummaryEmployeeRestAPI', 'ploting EmpSumRep'),
    ItemSumRep: report<SummaryResult>('SummaryItemRestAPI', 'ploting ItemSumRep'),
    PaymentSumRep: report<SummaryResult>('SummaryPaymentRestAPI', 'ploting PaymentSumRep'),
    SaleSumRep: report<SummaryResult>('SummarySaleRestAPI', 'ploting SaleSumRep'),
    SupSumRep: report<SummaryResult>('SummarySupplierRestAPI', 'ploting SupSumRep'),
    TaxSumRep: report<SummaryResult>('SummaryTaxesRestAPI', 'ploting TaxSumRep'),

    SaleDetRep: report<DetailedResult>('DetailedSaleRestAPI', 'ploting SaleDetRep'),
    RecDetRep: report<DetailedResult>('DetailedRecRestAPI', 'ploting RecDetRep'),
    CustDetRep: report<DetailedResult>('DetailedCustRestAPI', 'ploting CustDetRep'),
    DisDetRep: report<DetailedResult>('DetailedDisRestAPI', 'ploting DisDetRep'),
    EmpDetRep: report<DetailedResult>('DetailedEmpRestAPI', 'ploting EmpDetRep'),

    getGstReportApi: endpoint<object>('POST', 'reports/getGSTReport', {
      operation: 'getGSTReport api',
      isRepeatable: true,
    }),
    getGstSummaryByHSNReportApi: endpoint<object>('GET', 'reports/getGSTSummaryByHSN', {
      operation: 'getGstSUmmaryBYHSNReportApi',
    }),

    getCustomersApi: endpoint('GET', 'customers/getCustomersRestApi'),
    getEmployeeApi: endpoint('GET', 'employees/getEmployeeRestApi', { part: 'Employees' }),
    getSuppliersApi: endpoint('GET', 'suppliers/getSuppliersRestAPI', {
      operation: 'getSuppliersError',
      part: 'Suppliers',
    }),

    getRecvEditApi: endpoint<{ recv_id: number | string }, { data: PurchaseEditData }>(
      'GET',
      'receivings/getEditRestApi',
    ),
    saveEditRecvApi: endpoint<PurchaseChange, Message>('GET', 'receivings/saveRecvEditRestApi'),
    deleteRecvApi: endpoint<EditedPurchase, Message>('GET', 'receivings/deleteRecvRestApi'),
  }),
  getSaleEditApi,
  saveEditSalesApi,
  deleteSalesApi,
}
