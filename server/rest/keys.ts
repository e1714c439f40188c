/*
 * Declares the calls of the REST interface: which methods each one takes, which rights open it,
 * and marks that say how its request is to be treated. Small builders make the entries, wrappers
 * add the marks, and lists of rights are shared by calls that the same people need. The type of
 * call names and the table of client URLs are both derived from this one table, so a call that is
 * added or renamed here changes in both. The code only declares; it checks no request itself.
 */
import { sellers, type Right } from '@/documents/entitlements'

/**
 * A method that an entry lacks is not taken, while one with an empty list is open to every
 * employee. `login/isLogedInRestApi` is `{ GET: [], onlyReads: true }`: its GET asks for no right,
 * its POST is undefined. Code that reads an entry must tell the two apart, and cannot just call
 * `some` on the list, which is false for an empty one.
 */
export type Method = 'GET' | 'POST' | 'PUT' | 'DELETE'

/** The methods that a call takes, each with the rights of which any one suffices. No right: every employee may. */
export interface Key extends Partial<Record<Method, Right[]>> {
  /** A record that is marked as deleted is meant to go: the handler checks that it may. Elsewhere such marks are dropped. */
  keepsMarks?: boolean
  /** A whole file travels as one text. */
  takesFile?: boolean
  /** Every customer or item of a shop may be in one request. */
  takesAll?: boolean
  /** It may take long, and runs beside what sells. */
  onlyReads?: boolean
}

/**
 * The rest parameter turns `get()` into `{ GET: [] }` and `get('reports')` into `{ GET:
 * ['reports'] }`. GET does not mean that nothing changes: `items/saveItemRestApi` stores an item
 * and `item_kits/deleteitemKitsRestApi` removes a kit. That is why `onlyReads` is a mark of its
 * own and not derived from the method.
 */
const get = (...rights: Right[]): Key => ({ GET: rights })
/**
 * Several rights are alternatives: `post('payments', 'sales.makeSale')` lets in whoever has one of
 * them, and a call that needs both cannot be expressed here. Two methods are joined by spreading,
 * as in `{ ...post(), ...get() }`. Spreading two results of the same builder would keep only the
 * rights of the last, not merge them.
 */
const post = (...rights: Right[]): Key => ({ POST: rights })
/**
 * Leaving out the rights opens a call instead of closing it: `put()` on
 * `updateApplicationSettings` lets every employee through to the handler, which then has to
 * decide. Where a call takes several methods, each has its own list, so changing the right for PUT
 * on an employee leaves POST and DELETE as they are.
 */
const put = (...rights: Right[]): Key => ({ PUT: rights })
/**
 * The short name is needed because `delete` is a reserved word and cannot name a constant. As a
 * property name it is allowed, so the table itself can have calls named `delete`.
 */
const del = (...rights: Right[]): Key => ({ DELETE: rights })

/**
 * Returns a copy with the mark added and leaves the given key alone. A mark belongs to the whole
 * call, not to one method: for `importCustomerRestApi` it covers both POST and GET. Marks that are
 * already there survive the spread, as `takesFile` does in `convertTallyToBrontel`, which is
 * written by hand because it has no wrapper.
 */
const takingAll = (key: Key): Key => ({ ...key, takesAll: true })
/**
 * The mark is independent of the method: `getGSTReport` and `takeBackUp` are POST and have it,
 * while `generateReport` and `deleteReport` are GET and go without. A new report therefore has to
 * be wrapped explicitly, since `get('reports')` alone does not set it.
 */
const reading = (key: Key): Key => ({ ...key, onlyReads: true })
/**
 * Among the masters only `createVariant` and `updateVariant` are wrapped in this. Before wrapping
 * another call, make sure that its handler checks the marks of deletion, because they then reach
 * it as the client sent them.
 */
const keepingMarks = (key: Key): Key => ({ ...key, keepsMarks: true })
/**
 * Adds two marks, in whichever order, since each wrapper only sets its own field on a copy.
 * `campaign(post('reports', owner))` gives POST with the two rights, `keepsMarks` and `takesAll`.
 * All calls of `crm` go through it, so a change here reaches the whole module.
 */
const campaign = (key: Key): Key => takingAll(keepingMarks(key))

/**
 * Shared by all calls of `globalConfigs`, deletions included: whoever may create items may also
 * delete a tax. `items.create` alone also opens `items/import`, which adds the categories that a
 * file names and the shop lacks. The right to the settings is spelt out because `owner` is
 * declared further down, and a constant cannot be read before its declaration has run.
 */
const masters: Right[] = ['itemManagement', 'applicationSettings.*', 'items.create', 'items.update']
/** Whoever may install updates is none yet. */
const owner: Right = 'applicationSettings.*'
/** Orders are taken and changed by more people than are paid. */
const orderTakers: Right[] = [...sellers, 'tables.takeOrder', 'orderCounter']
/**
 * Opens the calls for the orders of a table. One of the two is enough, so somebody who only takes
 * payment may save an order as well. Completing such an order with `completeTakeOrderRestApi` asks
 * for `sellers` instead. `cartFillers` is not built from this list: a right added here does not
 * open the cart.
 */
const waiters: Right[] = ['tables.takeOrder', 'tables.takePayment']
/** Stored bills are corrected by people who may make none: `checkMayBePaid` keeps them to those. */
const correctors: Right[] = ['reports']
/** An open cart holds serial units, which nobody else can sell meanwhile. Whoever edits past bills needs one, too. */
const cartFillers: Right[] = [...orderTakers, 'sales', 'takeAway', 'tables', 'reports']
/**
 * For filling and changing a receiving, not for finishing it: `completeReceiveRestApi` and
 * `completeReturn` ask for `purchases` alone, so somebody with only `placeorder` can prepare a
 * purchase but not complete it. `reports` is here because it also opens `initEditPurchase`, and an
 * edit needs the calls that change lines and payments.
 */
const buyers: Right[] = ['purchases', 'placeorder', 'reports']
/**
 * Needed to save expenses and their categories; reading them is open to every employee. The list
 * is also spread into `writers`, so a right added here lets its holder send mail and SMS, too.
 * `reports` gets into `writers` twice that way, which makes no difference where any one right
 * suffices.
 */
const bookkeepers: Right[] = ['payments', 'purchases', 'reports', owner]
/** Messages go out in the shop's name, and at its cost. */
const writers: Right[] = [...cartFillers, ...bookkeepers, 'customers', 'suppliers', 'placeorder']

/** Every call that a client may make: module, then name, as they stand in the URL. */
export const restKeys = {
  login: {
    loginRestApi: post(),
    isLogedInRestApi: reading(get()),
    logOutRestApi: post(),
    changeAdminPassword: post(owner),
    resetPassword: post('employees.update'),
  },
  common: {
    sendEmail: takingAll(put(...writers)),
    sendReceiptEmail: put(...writers),
    sendSMS: put(...writers),
  },
  kassaroUpdate: { isUpdateAvailable: get(), installUpdate: get('applicationSettings.installUpdate') },
  licence: { pingTestApi: get() },
  backUpAndRestore: {
    takeBackUp: reading(post(owner)),
    listBackUps: get(owner),
    restoreBackUp: post(owner),
    changeDatabaseLocation: post(owner),
  },
  config: { BackupDBRestApi: reading(get(owner)) },
  demoApp: {
    resetKassaroDbs: post(owner),
    runDataCreator: post(owner),
    runTaxnsMaker: post(owner),
    runTimeMachine: post(owner),
    createDemoEmployee: post(owner),
  },
  expenses: {
    getExpensesForCatArr: get(),
    getExpenses: get(),
    saveExpense: put(...bookkeepers),
    saveExpenseCategory: put(...bookkeepers),
  },
  applicationSettings: {
    getApplicationSettings: get(),
    // Checked by its handler: any employee may register the terminal in front of them.
    updateApplicationSettings: put(),
    updateReceiptSequence: post(owner),
  },
  globalConfigs: {
    createCategory: post(...masters),
    updateCategory: put(...masters),
    deleteCategory: del(...masters),
    createSubCategory: post(...masters),
    updateSubCategory: post(...masters),
    deleteSubCategory: post(...masters),
    createUnit: post(...masters),
    updateUnit: put(...masters),
    deleteUnit: del(...masters),
    createRack: post(...masters),
    updateRack: post(...masters),
    deleteRack: post(...masters),
    createManufacturer: post(...masters),
    updateManufacturer: post(...masters),
    deleteManufacturer: post(...masters),
    createTax: post(...masters),
    updateTax: put(...masters),
    deleteTax: del(...masters),
    createSlab: post(...masters),
    updateSlab: put(...masters),
    deleteSlab: del(...masters),
    createDiscount: post(...masters),
    updateDiscount: put(...masters),
    deleteDiscount: del(...masters),
    createCharge: post(...masters),
    updateCharge: put(...masters),
    deleteCharge: del(...masters),
    createProfile: post(...masters),
    updateProfile: put(...masters),
    deleteProfile: del(...masters),
    createVariant: keepingMarks(post(...masters)),
    updateVariant: keepingMarks(put(...masters)),
    deleteVariant: del(...masters),
  },
  items: {
    create: post('items.create'),
    update: put('items.update'),
    delete: del('items.delete'),
    saveInventoryRestApi: put('items.update'),
    updateBatch: put('items.update'),
    validateUniqueDetails: post(),
    validateBulkUniqueDetails: post(),
    export: put('items.view'),
    excel: get(),
    import: takingAll(post('items.create')),
    saveItemRestApi: get('items.create'),
    stockEntry: post('items.update'),
    bom: post('items.update'),
    updateProductionPlan: post('items.update'),
    approveProductionPlan: post('items.update'),
    deleteProductionPlan: post('items.update'),
  },
  item_kits: { itemKitsSaveRestApi: get('itemKits'), deleteitemKitsRestApi: get('itemKits') },
  customers: {
    create: post('customers.create'),
    update: put('customers.update'),
    delete: del('customers.delete'),
    importCustomerRestApi: takingAll({ ...post('customers.create'), ...get('customers.create') }),
    getCustomersRestApi: get(),
    getNotesRestApi: get(),
    SaveNotesRestApi: get(),
  },
  suppliers: {
    create: post('suppliers.create'),
    update: put('suppliers.update'),
    delete: del('suppliers.delete'),
    getSuppliersRestAPI: get(),
    // Clients know the one fixed path, from before there were keys.
    doExcelImportRestApi: takingAll(post('suppliers.create')),
  },
  employees: {
    // Its URL has no name at the end for a creation, and a login name for the others.
    '': { ...post('employees.create'), ...put('employees.update'), ...del('employees.delete') },
    getEmployeeRestApi: get(),
  },
  EmployeesRestApiCntrlr: {
    getGrants4Restaurent: get(),
    getEmployeeIdRestApi: get(),
    getEmployeeGrantDetails4loyalityRestApi: get(),
  },
  sales: {
    getSalesRestApi: get(),
    additemRestApi: { ...post(...cartFillers), ...get(...cartFillers) },
    removeitemRestApi: post(...cartFillers),
    DeleteItemFromCartRestApi: post(...cartFillers),
    editItemRestApi: post(...cartFillers),
    cancel_saleRestApi: { ...post(), ...get() },
    changeModeRestApi: put(...cartFillers),
    setGlobalDiscount: post(...cartFillers),
    setLocalTax: post(...cartFillers),
    getCartTaxes: get(),
    addCustomer2SaleRestApi: post(...cartFillers),
    addEmployee2SaleRestApi: post(...cartFillers),
    addPrescription2SalesApi: post(...cartFillers),
    setPrintAfterSaleRestApi: post(...cartFillers),
    setInvoiceNumberEnabledRestApi: post(...cartFillers),
    setInvoiceNumberRestApi: get(...cartFillers),
    add_paymentRestApi: post(...sellers, ...correctors),
    delete_paymentRestApi: get(...sellers, ...correctors),
    completeSaleRestApi: post(...sellers, ...correctors),
    quickSaleRestApi: post(...sellers, ...correctors),
    suspendSaleRestApi: put(...orderTakers),
    allSuspendedSalesRestApi: get(),
    unsuspendSaleRestApi: post(...orderTakers),
    deleteSuspendedSale: del(...orderTakers),
    printSaleRestApi: get(),
    printMultipleSaleRestApi: get(),
    receiptRestApi: get(),
    printReceiptApi: get(),
    invoiceRestApi: get(),
    manageRestApi: get(),
    getEditRestApi: get(),
    saveEditSalesRestApi: get(...correctors),
    deleteSaleRestApi: get(...correctors),
    deleteWholeSaleRestApi: get(owner),
    initSalesEdit: put(...correctors),
    rejectSale: put(...correctors),
    getSaleByIdApi: get(),
    getSaleDocByID: get(),
    deleteSale: del(...correctors),
    completeReturn: post(...sellers),
    makeCustomerCreditPayment: post('payments', 'sales.makeSale'),
    get_max_order_numberRestApi: get(...waiters),
    saveTableOrderRestApi: post(...waiters),
    getItemsForTableOrderRestApi: post(...waiters),
    loadKotToCartRestApi: post(...waiters),
    loadAllOrderItemBeforeCheckOutRestApi: post(...waiters),
    getOrderBill: get(...waiters),
    completeTakeOrderRestApi: post(...sellers),
    splitBillRestApi: get(...waiters),
    addCustomer2OrdersRestApi: post(...waiters),
    deleteCustomer4OrderRestApi: get(...waiters),
    deleteOrdersOfTableRestApi: post(...waiters),
    deleteKotForOrderRestApi: get(...waiters),
    saveTwoTerminalOdersRestApi: get(...orderTakers),
    unsuspendOrders4TwoTerminalRestApi: get(...orderTakers),
    completeSale4TwoTerminalRestApi: get(...sellers),
    saveDeliveryRetailRestApi: post(...sellers),
    saveDeliveryRestApi: get(...sellers),
    unsuspendDeliveryRestApi: get(...sellers),
    completeDeliverySaleApiRestApi: get(...sellers),
  },
  receivings: {
    getReceivingsRestApi: get(),
    additem2ReceivingsRestApi: put(...buyers),
    removeItemfromReceivingsRestApi: put(...buyers),
    DeleteItemFromCartRestApi: post(...buyers),
    editRecvItemRestApi: put(...buyers),
    cancelReceivingsRestApi: post(),
    changeModeRestApi: put(...buyers),
    addSupplier2RecRestApi: put(...buyers),
    setLocalTax: post(...buyers),
    setGlobalDiscount: post(...buyers),
    add_paymentRestApi: post(...buyers),
    delete_paymentRestApi: get(...buyers),
    completeReceiveRestApi: put('purchases'),
    set_print_after_saleRestApi: get(...buyers),
    set_invoice_number_enabledRestApi: get(...buyers),
    setInvoiceNumber4RecevingsRestApi: get(...buyers),
    initEditPurchase: put(...correctors),
    printPurchase: get(),
    rejectPurchase: put(...correctors),
    getEditRestApi: get(),
    saveRecvEditRestApi: get(...correctors),
    deleteRecvRestApi: get(...correctors),
    deletePurchase: del(...correctors),
    makeCreditPaymentForSupplierApi: post('payments', 'purchases'),
    completeReturn: post('purchases'),
  },
  reports: {
    graphicalSummarySupGraphRestAPI: reading(get('reports')),
    SummarySupplierRestAPI: reading(get('reports')),
    DetailedDisRestAPI: reading(get('reports')),
    DetailedSaleRestAPI: reading(get('reports')),
    DetailedRecRestAPI: reading(get('reports')),
    LowInventoryRestAPI: reading(get('reports', 'placeorder')),
    getDateRangesRestApi: get(),
    graphicalSummaryCategoriesGraphRestAPI: reading(get('reports')),
    graphicalSummaryCustomerGraphRestAPI: reading(get('reports')),
    graphicalSummaryDiscountGraphRestAPI: reading(get('reports')),
    graphicalSummaryEmployeeGraphRestAPI: reading(get('reports')),
    graphicalSummaryItemGraphRestAPI: reading(get('reports')),
    graphicalSummaryPaymentGraphRestAPI: reading(get('reports')),
    graphicalSummarySaleGraphRestAPI: reading(get('reports')),
    graphicalSummaryTaxGraphRestAPI: reading(get('reports')),
    SummaryCategoryRestAPI: reading(get('reports')),
    SummaryCustomerRestAPI: reading(get('reports')),
    SummaryDiscountRestAPI: reading(get('reports')),
    SummaryEmployeeRestAPI: reading(get('reports')),
    SummaryItemRestAPI: reading(get('reports')),
    SummaryPaymentRestAPI: reading(get('reports')),
    SummarySaleRestAPI: reading(get('reports')),
    SummaryTaxesRestAPI: reading(get('reports')),
    DetailedCustRestAPI: reading(get('reports')),
    DetailedEmpRestAPI: reading(get('reports')),
    InventorySumRestAPI: reading(get('reports')),
    getGSTReport: reading(post('reports')),
    getGSTSummaryByHSN: reading(get('reports')),
    generateReport: get('reports'),
    deleteReport: get('reports'),
    downloadReport: get('reports'),
    getAllReports: get('reports'),
    deleteAllReports: get('reports'),
  },
  tally: {
    convertTallyToBrontel: takingAll({ ...post('reports'), takesFile: true }),
    convertBrontelToTally: get('reports'),
  },
  tables: {
    createTableRestApi: post('tables.*'),
    deleteTableApiRestApi: post('tables.*'),
    deletePresentOrderApiRestApi: get('tables'),
  },
  tableReservations: {
    saveReservationRestApi: post('tableReservations'),
    selectTable: get('tableReservations'),
    minimumReservationDuration: get('tableReservations', 'tables'),
    checkReservation4tableRestApi: get('tableReservations', 'tables'),
    checkAlreadyReservedRestApi: get('tableReservations', 'tables'),
    getReservationDetails4TableColorChange: get('tableReservations', 'tables'),
    getReservationDetails: get('tableReservations'),
    reservationWindowRestApi: get('tableReservations', 'tables'),
    deleteReservationRestApi: del('tableReservations'),
  },
  hotel: {
    createTarrif: post('hotel'),
    updateTarrif: post('hotel'),
    deleteTarrif: post('hotel'),
    createExtra: post('hotel'),
    updateExtra: post('hotel'),
    deleteExtra: post('hotel'),
    createRoom: post('hotel'),
    createRooms: post('hotel'),
    updateRoom: post('hotel'),
    deleteRoom: post('hotel'),
    createReservation: post('hotel'),
    updateReservation: post('hotel'),
    getAllReservations: post('hotel'),
    updateSettings: post('hotel'),
  },
  counterOrders: { deleteOrderRestApi: get('orderCounter', ...sellers) },
  homedelivery: { deleteHomeDeliveryRestApi: get('homeDelivery') },
  saloon: {
    addAppointment: { ...post(...sellers), ...put(...sellers) },
    getAppointmentById: post(),
    getAllAppointments: get(),
    updateStatus: put(...sellers),
    setAppointmentData: post(...cartFillers),
    createService: post(...sellers),
    updateService: put(...sellers),
    getAllServices: get(),
    getServiceById: get(),
  },
  // Whoever may only look at the customers does not write to all of them either.
  crm: {
    create: campaign(post('customers.update')),
    update: campaign(put('customers.update')),
    delete: campaign(del('customers.update')),
    crmTemplate: campaign(post('customers.update')),
    visit: campaign(post('customers.update')),
    createSchedule: campaign(post('customers.update')),
    updateSchedule: campaign(post('customers.update')),
    wisher: campaign(post('customers.update')),
    // It mails the shop's figures to whoever is named.
    autoReporter: campaign(post('reports', owner)),
  },
  feedback: {
    addFeedback: post(owner),
    getFeedBackForm: get(owner),
    deleteFeedBackForm: post(owner),
    getRepliesForForm: post(owner),
  },
  customersLoyality: {
    createOrUpdateCustomersLoyality: post('loyality'),
    delete: get('loyality'),
    customersLoyalityValue: get(),
  },
  loyalty: { save: post('loyality', owner) },
} satisfies Record<string, Record<string, Key>>

/**
 * The exact names are known here because the table is checked with `satisfies`. Annotated as
 * `Record<string, Record<string, Key>>` it would lose them, and `RestKey` would take any two texts
 * with a slash between. The empty name under `employees` counts as well: its key is `employees/`,
 * with the slash at the end.
 */
type Keys = typeof restKeys

/** "login/loginRestApi" and so on. */
export type RestKey = { [M in keyof Keys]: `${M}/${keyof Keys[M] & string}` }[keyof Keys]

/**
 * Every URL of the table begins with this text, which the client replaces, so the two sides must
 * agree on it. What follows is the key, with two exceptions made by `pathOf`: `employees/` loses
 * its last slash, and `pingTestApi` is written `pingtestApi`. For these two an incoming path does
 * not equal its `RestKey` letter by letter.
 */
const urlBase = 'http://localhost:3000'

/** The one key whose URL is spelt otherwise. */
const pathOf = (path: string) => path.replace('licence/pingTestApi', 'licence/pingtestApi').replace(/\/$/, '')

/** The table from which the client takes its URLs; it puts the address it really used in place of the base. */
export const restUrls = Object.fromEntries(
  Object.entries(restKeys).map(([module, keys]) => [
    module,
    Object.fromEntries(Object.keys(keys).map((api) => [api, `${urlBase}/${pathOf(`${module}/${api}`)}`])),
  ]),
)
