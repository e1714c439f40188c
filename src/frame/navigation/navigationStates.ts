/**
 * Every screen that can be opened, by the name with which menus, back steps and other screens ask for it, with the module
 * that it belongs to. The address of a screen is its name. What it is made of stands in `screens/screens.ts`.
 */
export const navigationStates = {
  // Application frame
  'app.login': 'Login',
  'app.permitted_modules': 'Common',
  'app.chooseapptype': 'Login',
  'app.dbManagersAndTimeMachine': 'demoAppTemplates',
  'app.notes': 'Notes',

  // Shop-server connection
  'app.servers': 'kassaroServer',

  // Settings and configuration masters
  'app.storeConfig': 'Settings',
  'app.appSettingConfig': 'AppSettingConfig',

  // Items, stock and production
  'app.items': 'Items',
  'app.itemKits': 'ItemKits',
  'app.updateStock': 'UpdateStock',
  'app.bom': 'Bom',
  'app.createBom': 'Bom',
  'app.productionPlanning': 'ProductionPlanning',
  'app.createProdPlan': 'ProductionPlanning',
  'app.productionPlanningDetails': 'ProductionPlanning',

  // People registers
  'app.customers': 'Customers',
  'app.doctors': 'Customers',
  'app.employees': 'Employees',
  'app.suppliers': 'Suppliers',

  // Point of sale
  'app.sales': 'Sales',
  'app.abstractSales': 'Sales',
  'app.takeAway': 'Sales',
  'app.cart': 'Sales',
  'app.payment': 'Sales',
  'app.checkOut': 'Sales',
  'app.managesales': 'Sales',

  // Receipts, invoices and returns
  'app.salesreturns': 'SalesReturns',
  'app.returnscart': 'SalesReturns',
  'app.purchasereturns': 'Receivings',
  'app.purchasereturnscart': 'Receivings',

  // Purchasing and credit accounts
  'app.receivings': 'Receivings',
  'app.cartReceive': 'Receivings',
  'app.recpayment': 'Receivings',
  'app.orderItems': 'Placeorder',
  'app.ItemstoBordered': 'Placeorder',
  'app.payments': 'Payments',
  'app.paymentsView': 'Payments',
  'app.creditPayments': 'Payments',
  'app.creditReceivableReport': 'Payments',
  'app.creditReceivableReportByDate': 'Payments',

  // Report screens
  'app.reports': 'Reports',
  'app.graphicalrep': 'Reports',
  'app.summaryrep': 'Reports',
  'app.detailedrep': 'Reports',
  'app.inventoryrep': 'Reports',
  'app.repgraph': 'Reports',
  'app.custrep': 'Reports',
  'app.itemrep': 'Reports',
  'app.salerep': 'Reports',
  'app.suprep': 'Reports',
  'app.catsumrep': 'Reports',
  'app.custsumrep': 'Reports',
  'app.dissumrep': 'Reports',
  'app.empsumrep': 'Reports',
  'app.itemsumrep': 'Reports',
  'app.paymentsumrep': 'Reports',
  'app.salesumrep': 'Reports',
  'app.suppliersumrep': 'Reports',
  'app.taxsumrep': 'Reports',
  'app.saledetailedrep': 'Reports',
  'app.recdetailedrep': 'Reports',
  'app.custdetailedrep': 'Reports',
  'app.disdetailedrep': 'Reports',
  'app.empdetailedrep': 'Reports',
  'app.lowinventory': 'Reports',
  'app.inventorysum': 'Reports',

  // Restaurant service
  'app.restaurant': 'Restaurant',
  'app.takeOrder': 'Restaurant',
  'app.restaurantCart': 'Restaurant',
  'app.restkotcart': 'Restaurant',
  'app.showkotdets': 'Restaurant',
  'app.restaurantpayment': 'Restaurant',
  'app.restaurantcheckOut': 'Restaurant',
  'app.reservationsMain': 'Reservations',

  // Order intake channels
  'app.homeDeliveryRetail': 'HomeDelivery',
  'app.counterOrder': 'CounterOrder',
  'app.counterPayment': 'CounterOrder',
  'app.appointments': 'Saloon',

  // CRM, loyalty and feedback
  'app.customersLoyality': 'Loyality',
  'app.loyaltyRules': 'Loyalty',
  'app.promo': 'Promo',
  'app.campaign': 'Promo',
  'app.crmTemplates': 'Promo',
  'app.visit': 'Promo',
  'app.allSchedule': 'Promo',
  'app.allWisher': 'Promo',
  'app.allDND': 'Promo',
  'app.autoReporter': 'Promo',
  'app.templateApproval': 'Promo',
  'app.feedback-main': 'Feedback',
  'app.feedback-form': 'Feedback',
  'app.feedback-reports': 'Feedback',

  // Owner's remote dashboard
  'app.iotHome': 'iotTemplates',
  'app.iHome': 'iotTemplates',
  'app.iotCustomers': 'iotTemplates',
  'app.iotItems': 'iotTemplates',
  'app.iotItemKits': 'iotTemplates',
  'app.iotEmployees': 'iotTemplates',
  'app.iotSuppliers': 'iotTemplates',
  'app.iotGiftCards': 'iotTemplates',
  'app.iotReports': 'iotTemplates',
  'app.iotGraphicalReports': 'iotTemplates',
  'app.iotSummaryReports': 'iotTemplates',
  'app.iotDetailedReports': 'iotTemplates',
  'app.iotInventoryReports': 'iotTemplates',
  'app.iotSaleSumRep': 'iotTemplates',
  'app.iotItemSumRep': 'iotTemplates',
  'app.iotCatagorySumRep': 'iotTemplates',
  'app.iotCustomerSumRep': 'iotTemplates',
  'app.iotDiscountSumRep': 'iotTemplates',
  'app.iotEmployeeSumRep': 'iotTemplates',
  'app.iotPaymentsSumRep': 'iotTemplates',
  'app.iotSuppliersSumRep': 'iotTemplates',
  'app.iotTaxSumRep': 'iotTemplates',
  'app.iotCatagoryGraphRep': 'iotTemplates',
  'app.iotCustomerGraphRep': 'iotTemplates',
  'app.iotDiscountGraphRep': 'iotTemplates',
  'app.iotEmployeesGraphRep': 'iotTemplates',
  'app.iotItemsGraphRep': 'iotTemplates',
  'app.iotPaymentsGraphRep': 'iotTemplates',
  'app.iotSalesGraphRep': 'iotTemplates',
  'app.iotSupplierGraphRep': 'iotTemplates',
  'app.iotTaxGraphRep': 'iotTemplates',
  'app.iotSalesDetRep': 'iotTemplates',
  'app.iotRecDetRep': 'iotTemplates',
  'app.iotCustDetRep': 'iotTemplates',
  'app.iotDisDetRep': 'iotTemplates',
  'app.iotEmpDetRep': 'iotTemplates',
  'app.iotLowInvRep': 'iotTemplates',
  'app.iotInvSumRep': 'iotTemplates',
} as const satisfies Record<`app.${string}`, string>

/**
 * The union of the literal keys above. `as const` keeps them literal, and `satisfies` checks the
 * 'app.' prefix without widening them to a pattern, so a misspelt name does not compile. The
 * router makes one route of each key and cuts the prefix off for the address: 'app.login' becomes
 * 'login', while 'app.takeAway' is the exception with 'TakeAway'. A key for which bringScreens got
 * no files still has a route, but shows the replacement screen. Renaming a key therefore changes
 * its address as well as the name that callers of `go` use.
 */
export type StateName = keyof typeof navigationStates

/**
 * The union of the values above, each named once however many screens share it. The table of
 * rights in screenRights.ts is a Record over it, so a new module does not compile until its rights
 * are listed there. The colours and the selling list in screenGroups.ts are plain strings and not
 * checked: 'app.bom' gives 'Bom', which needs 'items.update' and gets 'of-goods', whereas
 * 'Payments' stands in no group and gets no tint. 'Loyality' and 'Loyalty' are two modules with
 * different rights, so the spelling matters.
 */
export type ModuleName = (typeof navigationStates)[StateName]
