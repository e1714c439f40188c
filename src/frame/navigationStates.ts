/**
 * Every screen that can be opened, by the name with which menus, back steps and other screens ask for it, with its
 * template (a file below `screens/`) and its controller (the file of that name). The address of a screen is its name.
 */
export const navigationStates = {
  // Application frame
  'app.login': ['Login/login', 'AppCntrlr'],
  'app.permitted_modules': ['Common/permitted_modules', 'AppCntrlr'],
  'app.chooseapptype': ['Login/ChooseAppType', 'DemoLoginCntrlr'],
  'app.dbManagersAndTimeMachine': ['demoAppTemplates/dbManagersAndTimeMachine', 'dbManagersAndTimeMachine'],
  'app.notes': ['Notes/notes', 'NotesCntrlr'],

  // Shop-server connection
  'app.servers': ['kassaroServer/chooseKassaroServer', 'ServerSelectCntrlr'],

  // Settings and configuration masters
  'app.storeConfig': ['Settings/StoreConfig', 'StoreconfigCntrlr'],
  'app.appSettingConfig': ['AppSettingConfig/AppSettingConfig', 'AppSettingConfigCntrlr'],

  // Items, stock and production
  'app.items': ['Items/Items', 'ItemsCntrlr'],
  'app.itemKits': ['ItemKits/ItemKits', 'ItemkitsCntrlr'],
  'app.updateStock': ['UpdateStock/updateStock', 'updateStockCntrlr'],
  'app.bom': ['Bom/bom', 'bomCntrlr'],
  'app.createBom': ['Bom/createBom', 'createBomCntrlr'],
  'app.productionPlanning': ['ProductionPlanning/productionPlanning', 'productionPlanningCntrlr'],
  'app.createProdPlan': ['ProductionPlanning/createProdPlan', 'createProdPlanCntrlr'],
  'app.productionPlanningDetails': [
    'ProductionPlanning/productionPlanningDetails',
    'productionPlanningDetailsCntrlr',
  ],

  // People registers
  'app.customers': ['Customers/Customers', 'CustomersCntrlr'],
  'app.doctors': ['Customers/Doctors', 'CustomersCntrlr'],
  'app.employees': ['Employees/Employees', 'employeeCntrl'],
  'app.suppliers': ['Suppliers/Suppliers', 'SuppliersCntrlr'],

  // Point of sale
  'app.sales': ['Sales/Sales', 'SalesCntrlr'],
  'app.abstractSales': ['Sales/Sales', 'SalesCntrlr'],
  'app.takeAway': ['Sales/Sales', 'SalesCntrlr'],
  'app.cart': ['Sales/cart', 'SalesCntrlr'],
  'app.payment': ['Sales/Payments', 'SalesCntrlr'],
  'app.checkOut': ['Sales/CheckOut', 'SalesCntrlr'],
  'app.managesales': ['Sales/manageSales', 'SalesCntrlr'],

  // Receipts, invoices and returns
  'app.salesreturns': ['SalesReturns/salesReturns', 'SalesReturnsCntrlr'],
  'app.returnscart': ['SalesReturns/returnCart', 'SalesReturnsCntrlr'],
  'app.purchasereturns': ['Receivings/purchaseReturns', 'PurchaseReturnsCntrlr'],
  'app.purchasereturnscart': ['Receivings/purchaseReturnsCart', 'PurchaseReturnsCntrlr'],

  // Purchasing and credit accounts
  'app.receivings': ['Receivings/Receivings', 'ReceivingsCntrlr'],
  'app.cartReceive': ['Receivings/CartReceive', 'ReceivingsCntrlr'],
  'app.recpayment': ['Receivings/PaymentsReceivings', 'ReceivingsCntrlr'],
  'app.orderItems': ['Placeorder/orderItems', 'OrderItemsCntrlr'],
  'app.ItemstoBordered': ['Placeorder/ItemstoBordered', 'OrderItemsCntrlr'],
  'app.payments': ['Payments/home', 'paymentsHome'],
  'app.paymentsView': ['Payments/paymentsView', 'PaymentCntrlr'],
  'app.creditPayments': ['Payments/creditPaymentsCart', 'PaymentCntrlr'],
  'app.creditReceivableReport': ['Payments/creditReceivableReport', 'creditReceivableReportCntrlr'],
  'app.creditReceivableReportByDate': ['Payments/creditReceivableReport', 'creditReceivableReportCntrlr'],

  // Report screens
  'app.reports': ['Reports/Reports', 'ReportsCntrlr'],
  'app.graphicalrep': ['Reports/Reports', 'ReportsCntrlr'],
  'app.summaryrep': ['Reports/Reports', 'ReportsCntrlr'],
  'app.detailedrep': ['Reports/Reports', 'ReportsCntrlr'],
  'app.inventoryrep': ['Reports/Reports', 'ReportsCntrlr'],
  'app.repgraph': ['Reports/chartReport', 'ReportsCntrlr'],
  'app.custrep': ['Reports/chartReport', 'ReportsCntrlr'],
  'app.itemrep': ['Reports/chartReport', 'ReportsCntrlr'],
  'app.salerep': ['Reports/chartReport', 'ReportsCntrlr'],
  'app.suprep': ['Reports/chartReport', 'ReportsCntrlr'],
  'app.catsumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.custsumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.dissumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.empsumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.itemsumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.paymentsumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.salesumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.suppliersumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.taxsumrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.saledetailedrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.recdetailedrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.custdetailedrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.disdetailedrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.empdetailedrep': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.lowinventory': ['Reports/tableReport', 'ReportsCntrlr'],
  'app.inventorysum': ['Reports/tableReport', 'ReportsCntrlr'],

  // Restaurant service
  'app.restaurant': ['Restaurant/RestaurantMain', 'RestaurantCntrlr'],
  'app.takeOrder': ['Restaurant/TakeOrder', 'TakeOrderCntrlr'],
  'app.restaurantCart': ['Restaurant/Restaurantcart', 'TakeOrderCntrlr'],
  'app.restkotcart': ['Restaurant/restaurantKOTCart', 'TakeOrderCntrlr'],
  'app.showkotdets': ['Restaurant/showKOTs', 'TakeOrderCntrlr'],
  'app.restaurantpayment': ['Restaurant/PaymentRestaurant', 'TakeOrderCntrlr'],
  'app.restaurantcheckOut': ['Restaurant/checkoutRestaurant', 'TakeOrderCntrlr'],
  'app.reservationsMain': ['Reservations/reservationsMain', 'ReservationCntrlr'],
  'app.hotel': ['Hotel/hotel', 'HotelCntrlr'],

  // Order intake channels
  'app.homeDeliveryRetail': ['HomeDelivery/homeDeliveryRetail', 'HomeDeliveryRetailCntrlr'],
  'app.counterOrder': ['CounterOrder/counterOrders', 'counterOrdersCntrlr'],
  'app.counterPayment': ['CounterOrder/counterPayments', 'counterOrdersCntrlr'],
  'app.appointments': ['Saloon/appointments', 'AppointmentCntrl'],

  // CRM, loyalty and feedback
  'app.customersLoyality': ['Loyality/customersLoyality', 'customersLoyalityCntrlr'],
  'app.loyaltyRules': ['Loyalty/loyaltyRules', 'loyaltyCntrlr'],
  'app.promo': ['Promo/crm', 'promoCntrlr'],
  'app.campaign': ['Promo/index', 'promoCntrlr'],
  'app.crmTemplates': ['Promo/crmTemplates', 'crmTemplatesCntrlr'],
  'app.visit': ['Promo/visits', 'visitsCntrlr'],
  'app.allSchedule': ['Promo/allSchedule', 'allScheduleCntrlr'],
  'app.allWisher': ['Promo/allWisher', 'allWisherCntrlr'],
  'app.allDND': ['Promo/allDND', 'allDNDCntrlr'],
  'app.autoReporter': ['Promo/autoReporter', 'autoReporter'],
  'app.templateApproval': ['Promo/templateApproval', 'newCrmTemplateCntrls'],
  'app.feedback-main': ['Feedback/feedbackMainPage', 'FeedbackCntrlr'],
  'app.feedback-form': ['Feedback/feedbackgenerate', 'FeedbackCntrlr'],
  'app.feedback-reports': ['Feedback/feedbackReports', 'FeedbackCntrlr'],

  // Owner's remote dashboard
  'app.iotHome': ['iotTemplates/iotHome', 'iotHomeCntrlr'],
  'app.iHome': ['iotTemplates/iotHome', 'iHomeCntrlr'],
  'app.iotCustomers': ['iotTemplates/iotList', 'iotListCntrlr'],
  'app.iotItems': ['iotTemplates/iotList', 'iotListCntrlr'],
  'app.iotItemKits': ['iotTemplates/iotList', 'iotListCntrlr'],
  'app.iotEmployees': ['iotTemplates/iotList', 'iotListCntrlr'],
  'app.iotSuppliers': ['iotTemplates/iotList', 'iotListCntrlr'],
  'app.iotGiftCards': ['iotTemplates/iotList', 'iotListCntrlr'],
  'app.iotReports': ['iotTemplates/iotReports', 'iotReportsCntrlr'],
  'app.iotGraphicalReports': ['iotTemplates/iotReports', 'iotReportsCntrlr'],
  'app.iotSummaryReports': ['iotTemplates/iotReports', 'iotReportsCntrlr'],
  'app.iotDetailedReports': ['iotTemplates/iotReports', 'iotReportsCntrlr'],
  'app.iotInventoryReports': ['iotTemplates/iotReports', 'iotReportsCntrlr'],
  'app.iotSaleSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotItemSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotCatagorySumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotCustomerSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotDiscountSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotEmployeeSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotPaymentsSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotSuppliersSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotTaxSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotCatagoryGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotCustomerGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotDiscountGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotEmployeesGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotItemsGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotPaymentsGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotSalesGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotSupplierGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotTaxGraphRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotSalesDetRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotRecDetRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotCustDetRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotDisDetRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotEmpDetRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotLowInvRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
  'app.iotInvSumRep': ['iotTemplates/iotReport', 'iotReportsCntrlr'],
} as const satisfies Record<`app.${string}`, readonly [template: string, controller: string]>

/**
 * The union of the literal keys above; several may share one pair, as 'app.sales',
 * 'app.abstractSales' and 'app.takeAway' all lead to 'Sales/Sales' with 'SalesCntrlr'. `as const`
 * also keeps the pairs literal, on which the folder type below relies: it takes the first element
 * of each and infers what stands before the slash, so 'Login/login' gives 'Login'. That condition
 * is tested on the union as a whole, so a single template without a slash would turn the folder
 * type into never, and the template names with it.
 */
export type StateName = keyof typeof navigationStates

/** Each module has a folder of templates below `screens/`. */
export type ModuleFolder = (typeof navigationStates)[StateName][0] extends `${infer Folder}/${string}`
  ? Folder
  : never

/** A file there, without its ending. */
export type TemplateName = `${ModuleFolder}/${string}`
