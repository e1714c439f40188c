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
  'app.iotCustomers': ['iotTemplates/iotCustomers', 'iotCustomersCntrlr'],
  'app.iotItems': ['iotTemplates/iotItems', 'iotItemsCntrlr'],
  'app.iotItemKits': ['iotTemplates/iotItemKits', 'iotItemKitsCntrlr'],
  'app.iotEmployees': ['iotTemplates/iotEmployees', 'iotEmployeesCntrlr'],
  'app.iotSuppliers': ['iotTemplates/iotSuppliers', 'iotSuppliersCntrlr'],
  'app.iotGiftCards': ['iotTemplates/iotGiftCards', 'iotGiftCardsCntrlr'],
  'app.iotReports': ['iotTemplates/iotReports', 'iotReportsCntrlr'],
  'app.iotGraphicalReports': ['iotTemplates/iotGraphicalReports', 'iotReportsCntrlr'],
  'app.iotSummaryReports': ['iotTemplates/iotSummaryReports', 'iotReportsCntrlr'],
  'app.iotDetailedReports': ['iotTemplates/iotDetailedReports', 'iotReportsCntrlr'],
  'app.iotInventoryReports': ['iotTemplates/iotInventoryReports', 'iotReportsCntrlr'],
  'app.iotSaleSumRep': ['iotTemplates/iotSaleSummary', 'iotReportsCntrlr'],
  'app.iotItemSumRep': ['iotTemplates/iotItemSummary', 'iotReportsCntrlr'],
  'app.iotCatagorySumRep': ['iotTemplates/iotCatagorySummary', 'iotReportsCntrlr'],
  'app.iotCustomerSumRep': ['iotTemplates/iotCustomerSummary', 'iotReportsCntrlr'],
  'app.iotDiscountSumRep': ['iotTemplates/iotDiscountSummary', 'iotReportsCntrlr'],
  'app.iotEmployeeSumRep': ['iotTemplates/iotEmployeeSummary', 'iotReportsCntrlr'],
  'app.iotPaymentsSumRep': ['iotTemplates/iotPaymentSummary', 'iotReportsCntrlr'],
  'app.iotSuppliersSumRep': ['iotTemplates/iotSupplierSummary', 'iotReportsCntrlr'],
  'app.iotTaxSumRep': ['iotTemplates/iotTaxSummary', 'iotReportsCntrlr'],
  'app.iotCatagoryGraphRep': ['iotTemplates/iotCatagoryGraph', 'iotReportsCntrlr'],
  'app.iotCustomerGraphRep': ['iotTemplates/iotCustomerGraph', 'iotReportsCntrlr'],
  'app.iotDiscountGraphRep': ['iotTemplates/iotCustomerGraph', 'iotReportsCntrlr'],
  'app.iotEmployeesGraphRep': ['iotTemplates/iotCatagoryGraph', 'iotReportsCntrlr'],
  'app.iotItemsGraphRep': ['iotTemplates/iotItemsGraph', 'iotReportsCntrlr'],
  'app.iotPaymentsGraphRep': ['iotTemplates/iotCatagoryGraph', 'iotReportsCntrlr'],
  'app.iotSalesGraphRep': ['iotTemplates/iotSalesGraph', 'iotReportsCntrlr'],
  'app.iotSupplierGraphRep': ['iotTemplates/iotSupplierGraph', 'iotReportsCntrlr'],
  'app.iotTaxGraphRep': ['iotTemplates/iotSupplierGraph', 'iotReportsCntrlr'],
  'app.iotSalesDetRep': ['iotTemplates/iotSalesDet', 'iotReportsCntrlr'],
  'app.iotRecDetRep': ['iotTemplates/iotRecDet', 'iotReportsCntrlr'],
  'app.iotCustDetRep': ['iotTemplates/iotCustDet', 'iotReportsCntrlr'],
  'app.iotDisDetRep': ['iotTemplates/iotDisDet', 'iotReportsCntrlr'],
  'app.iotEmpDetRep': ['iotTemplates/iotEmpDet', 'iotReportsCntrlr'],
  'app.iotLowInvRep': ['iotTemplates/iotLowInv', 'iotReportsCntrlr'],
  'app.iotInvSumRep': ['iotTemplates/iotInvSum', 'iotReportsCntrlr'],
} as const satisfies Record<`app.${string}`, readonly [template: string, controller: string]>

export type StateName = keyof typeof navigationStates

/** Each module has a folder of templates below `screens/`. */
export type ModuleFolder = (typeof navigationStates)[StateName][0] extends `${infer Folder}/${string}`
  ? Folder
  : never

/** A file there, without its ending. */
export type TemplateName = `${ModuleFolder}/${string}`
