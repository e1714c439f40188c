/*
 * Maps each state name to a pair of loaders, one for the Vue template and one for its controller.
 * The imports at the top are types only, so loading this table fetches no screen: a screen's code
 * arrives when its loader is called. Because the table is a `Record` over `StateName`, a state
 * added there without an entry here fails to compile. Several states share a template, a
 * controller or both. The pair around the screens and the fallback template are exported apart
 * from the table, and the fallback has no controller.
 */
import type { Template } from '@/frame/navigation/screen'
import type { StateName } from '@/frame/navigation/navigationStates'
import type { ScreenFiles } from '@/frame/navigation/navigation'

/**
 * `import()` resolves to the module's namespace object, so each loader in this list awaits it and
 * then picks out the controller by its export name. The path stays a literal string so that a
 * bundler can find the module and split it off. Calling a loader again yields the same function,
 * since a module is evaluated once.
 */
const ServerSelectCntrlr = async () => (await import('@/connection/ServerSelectCntrlr')).ServerSelectCntrlr
/**
 * The name appears three times in a loader: the constant, the path and the export. Renaming the
 * export in its module breaks the loader here, while the constant may be renamed freely along with
 * its uses in the table.
 */
const allDNDCntrlr = async () => (await import('@/crm/allDNDCntrlr')).allDNDCntrlr
const allScheduleCntrlr = async () => (await import('@/crm/allScheduleCntrlr')).allScheduleCntrlr
const allWisherCntrlr = async () => (await import('@/crm/allWisherCntrlr')).allWisherCntrlr
/**
 * The export has no `Cntrlr` ending, yet it stands in the controller's place for
 * `app.autoReporter`.
 */
const autoReporter = async () => (await import('@/crm/autoReporter')).autoReporter
/**
 * Shared by `app.promo` and `app.campaign`, which differ in their template: `crm.vue` for the
 * first and `index.vue` for the second.
 */
const promoCntrlr = async () => (await import('@/crm/campaigns/promoCntrlr')).promoCntrlr
/**
 * Belongs to `app.crmTemplates`. The approval screen, `app.templateApproval`, has a controller of
 * its own, `newCrmTemplateCntrls`.
 */
const crmTemplatesCntrlr = async () => (await import('@/crm/crmTemplatesCntrlr')).crmTemplatesCntrlr
/**
 * One controller stands behind three templates: the feedback main page, the form and the reports.
 * A name removed from its view model has to be looked for in all three.
 */
const FeedbackCntrlr = async () => (await import('@/crm/feedback/FeedbackCntrlr')).FeedbackCntrlr
/**
 * Module and export are named differently here: the file is `loyaltyCardsCntrlr`, the export
 * `customersLoyalityCntrlr`. The spelling "Loyality" is also part of the state name
 * `app.customersLoyality`, so correcting it in one place alone breaks the link.
 */
const customersLoyalityCntrlr = async () =>
  (await import('@/crm/loyalty/loyaltyCardsCntrlr')).customersLoyalityCntrlr
/**
 * The file is called `loyaltyRulesCntrlr` but exports `loyaltyCntrlr`. It goes with
 * `app.loyaltyRules`, not with the cards screen.
 */
const loyaltyCntrlr = async () => (await import('@/crm/loyalty/loyaltyRulesCntrlr')).loyaltyCntrlr
/**
 * The export ends in `Cntrls`, and the state it serves is `app.templateApproval`; neither can be
 * worked out from the other.
 */
const newCrmTemplateCntrls = async () => (await import('@/crm/newCrmTemplateCntrls')).newCrmTemplateCntrls
const visitsCntrlr = async () => (await import('@/crm/visitsCntrlr')).visitsCntrlr
/**
 * `app.iHome` uses the same template as `app.iotHome`, `iotHome.vue`, with a different controller.
 * An edit to that template therefore has to suit the view models of both controllers.
 */
const iHomeCntrlr = async () => (await import('@/dashboard/iHomeCntrlr')).iHomeCntrlr
const iotHomeCntrlr = async () => (await import('@/dashboard/iotHomeCntrlr')).iotHomeCntrlr
/**
 * Six states, from `app.iotCustomers` to `app.iotGiftCards`, have this controller and the same
 * `iotList.vue`. Nothing in their entries tells them apart, so which list to show must be settled
 * from something else, such as the current state.
 */
const iotListCntrlr = async () => (await import('@/dashboard/iotListCntrlr')).iotListCntrlr
/**
 * Thirty states lead here. Five of them use `iotReports.vue`, and the other twenty-five use
 * `iotReport.vue`, whose name differs by a single letter; a slip between the two still compiles.
 */
const iotReportsCntrlr = async () => (await import('@/dashboard/iotReportsCntrlr')).iotReportsCntrlr
/**
 * Used for the login and permitted modules screens and also for `frame`, so a change made for one
 * of these screens reaches the menu as well.
 */
const AppCntrlr = async () => (await import('@/home/AppCntrlr')).AppCntrlr
/**
 * Goes with `app.chooseapptype`. The login screen itself takes `AppCntrlr`, although both
 * templates lie in the `Login` folder.
 */
const DemoLoginCntrlr = async () => (await import('@/home/DemoLoginCntrlr')).DemoLoginCntrlr
/**
 * Covers taking a counter order and paying for it: `app.counterOrder` and `app.counterPayment`
 * have separate templates over this one controller.
 */
const counterOrdersCntrlr = async () =>
  (await import('@/intake/counterOrders/counterOrdersCntrlr')).counterOrdersCntrlr
const HomeDeliveryRetailCntrlr = async () =>
  (await import('@/intake/deliveries/HomeDeliveryRetailCntrlr')).HomeDeliveryRetailCntrlr
/**
 * The ending is `Cntrl`, without the final "r". The controller lies in a `salon` folder and its
 * template in `Saloon`, so a search for one spelling misses the other.
 */
const AppointmentCntrl = async () => (await import('@/intake/salon/AppointmentCntrl')).AppointmentCntrl
const ItemsCntrlr = async () => (await import('@/items/ItemsCntrlr')).ItemsCntrlr
/**
 * The "k" in `Itemkits` is small here, while the template folder and the state name have
 * `ItemKits`. Export names are case-sensitive, as are paths on many file systems.
 */
const ItemkitsCntrlr = async () => (await import('@/items/kits/ItemkitsCntrlr')).ItemkitsCntrlr
/**
 * Listing and creating are separate: `app.bom` loads this controller and `app.createBom` loads
 * `createBomCntrlr`, so neither screen pulls in the other's controller through this table.
 */
const bomCntrlr = async () => (await import('@/items/production/bomCntrlr')).bomCntrlr
const createBomCntrlr = async () => (await import('@/items/production/createBomCntrlr')).createBomCntrlr
/**
 * Production plans are split over three controllers, one each for the list, the creation and the
 * details, though their three templates share the `ProductionPlanning` folder.
 */
const createProdPlanCntrlr = async () =>
  (await import('@/items/production/createProdPlanCntrlr')).createProdPlanCntrlr
const productionPlanningCntrlr = async () =>
  (await import('@/items/production/productionPlanningCntrlr')).productionPlanningCntrlr
const productionPlanningDetailsCntrlr = async () =>
  (await import('@/items/production/productionPlanningDetailsCntrlr')).productionPlanningDetailsCntrlr
const updateStockCntrlr = async () => (await import('@/items/stock/updateStockCntrlr')).updateStockCntrlr
const NotesCntrlr = async () => (await import('@/notes/NotesCntrlr')).NotesCntrlr
/**
 * Doctors are handled by the customers' controller too: `app.doctors` differs from `app.customers`
 * in its template alone.
 */
const CustomersCntrlr = async () => (await import('@/people/CustomersCntrlr')).CustomersCntrlr
const SuppliersCntrlr = async () => (await import('@/people/SuppliersCntrlr')).SuppliersCntrlr
/**
 * Written with a small first letter and the short ending `Cntrl`, unlike the customers' and
 * suppliers' controllers from the same folder.
 */
const employeeCntrl = async () => (await import('@/people/employeeCntrl')).employeeCntrl
/**
 * Behind the receiving screen, its cart and its payment page. The purchase return templates lie in
 * the same `Receivings` folder but take `PurchaseReturnsCntrlr`.
 */
const ReceivingsCntrlr = async () => (await import('@/purchasing/ReceivingsCntrlr')).ReceivingsCntrlr
/**
 * Three states have similar names and different controllers: `app.paymentsView` and
 * `app.creditPayments` come here, `app.payments` goes to `paymentsHome`, and `app.payment` belongs
 * to `SalesCntrlr`.
 */
const PaymentCntrlr = async () => (await import('@/credit/PaymentCntrlr')).PaymentCntrlr
/**
 * `app.creditReceivableReport` and `app.creditReceivableReportByDate` have identical entries, so
 * the choice between the plain and the dated report is not made in this table.
 */
const creditReceivableReportCntrlr = async () =>
  (await import('@/credit/creditReceivableReportCntrlr')).creditReceivableReportCntrlr
const paymentsHome = async () => (await import('@/credit/paymentsHome')).paymentsHome
/**
 * Both order screens, `app.orderItems` and `app.ItemstoBordered`, use it. The capital "I" in the
 * second state name is part of the key.
 */
const OrderItemsCntrlr = async () =>
  (await import('@/purchasing/placeorder/OrderItemsCntrlr')).OrderItemsCntrlr
/**
 * Twenty-six states share this controller: five with `Reports.vue`, five with `chartReport.vue`
 * and sixteen with `tableReport.vue`. A new report of a known shape needs a state name and a line
 * in the table, besides whatever the controller needs to recognise it.
 */
const ReportsCntrlr = async () => (await import('@/reports/ReportsCntrlr')).ReportsCntrlr
const ReservationCntrlr = async () =>
  (await import('@/restaurant/reservations/ReservationCntrlr')).ReservationCntrlr
/**
 * Covers `app.restaurant` alone. Once an order is being taken, the screens belong to
 * `TakeOrderCntrlr`.
 */
const RestaurantCntrlr = async () => (await import('@/restaurant/tables/RestaurantCntrlr')).RestaurantCntrlr
/**
 * Six states run on it, from taking the order through the cart and the KOT screens to payment and
 * checkout. Their templates differ, but they all read the view model of this one controller.
 */
const TakeOrderCntrlr = async () => (await import('@/restaurant/takeorder/TakeOrderCntrlr')).TakeOrderCntrlr
/**
 * Handles both the purchase return screen and its cart, as `SalesReturnsCntrlr` does for sales
 * returns.
 */
const PurchaseReturnsCntrlr = async () =>
  (await import('@/returns/PurchaseReturnsCntrlr')).PurchaseReturnsCntrlr
const SalesReturnsCntrlr = async () => (await import('@/returns/SalesReturnsCntrlr')).SalesReturnsCntrlr
/**
 * Seven states use it. `app.sales`, `app.abstractSales` and `app.takeAway` even share `Sales.vue`,
 * so their entries are equal, while the cart, payment, checkout and sales management screens each
 * bring a template of their own.
 */
const SalesCntrlr = async () => (await import('@/sales/SalesCntrlr')).SalesCntrlr
const AppSettingConfigCntrlr = async () =>
  (await import('@/settings/AppSettingConfigCntrlr')).AppSettingConfigCntrlr
const StoreconfigCntrlr = async () => (await import('@/settings/StoreconfigCntrlr')).StoreconfigCntrlr
/**
 * Constant, module and export carry no controller ending, but this is the second member of the
 * pair for the state of the same name.
 */
const dbManagersAndTimeMachine = async () =>
  (await import('@/settings/dbManagersAndTimeMachine')).dbManagersAndTimeMachine

/**
 * What each screen is made of: its template, and the controller that fills its view model. A hotel's rooms have a service
 * (`restaurant/uncalled/hotelSvc.ts`) and no screen.
 */
export const screens: Record<StateName, ScreenFiles> = {
  // Application frame
  'app.login': [() => import('./Login/login.vue'), AppCntrlr],
  'app.permitted_modules': [() => import('./Common/permitted_modules.vue'), AppCntrlr],
  'app.chooseapptype': [() => import('./Login/ChooseAppType.vue'), DemoLoginCntrlr],
  'app.dbManagersAndTimeMachine': [
    () => import('./demoAppTemplates/dbManagersAndTimeMachine.vue'),
    dbManagersAndTimeMachine,
  ],
  'app.notes': [() => import('./Notes/notes.vue'), NotesCntrlr],

  // Shop-server connection
  'app.servers': [() => import('./kassaroServer/chooseKassaroServer.vue'), ServerSelectCntrlr],

  // Settings and configuration masters
  'app.storeConfig': [() => import('./Settings/StoreConfig.vue'), StoreconfigCntrlr],
  'app.appSettingConfig': [() => import('./AppSettingConfig/AppSettingConfig.vue'), AppSettingConfigCntrlr],

  // Items, stock and production
  'app.items': [() => import('./Items/Items.vue'), ItemsCntrlr],
  'app.itemKits': [() => import('./ItemKits/ItemKits.vue'), ItemkitsCntrlr],
  'app.updateStock': [() => import('./UpdateStock/updateStock.vue'), updateStockCntrlr],
  'app.bom': [() => import('./Bom/bom.vue'), bomCntrlr],
  'app.createBom': [() => import('./Bom/createBom.vue'), createBomCntrlr],
  'app.productionPlanning': [
    () => import('./ProductionPlanning/productionPlanning.vue'),
    productionPlanningCntrlr,
  ],
  'app.createProdPlan': [() => import('./ProductionPlanning/createProdPlan.vue'), createProdPlanCntrlr],
  'app.productionPlanningDetails': [
    () => import('./ProductionPlanning/productionPlanningDetails.vue'),
    productionPlanningDetailsCntrlr,
  ],

  // People registers
  'app.customers': [() => import('./Customers/Customers.vue'), CustomersCntrlr],
  'app.doctors': [() => import('./Customers/Doctors.vue'), CustomersCntrlr],
  'app.employees': [() => import('./Employees/Employees.vue'), employeeCntrl],
  'app.suppliers': [() => import('./Suppliers/Suppliers.vue'), SuppliersCntrlr],

  // Point of sale
  'app.sales': [() => import('./Sales/Sales.vue'), SalesCntrlr],
  'app.abstractSales': [() => import('./Sales/Sales.vue'), SalesCntrlr],
  'app.takeAway': [() => import('./Sales/Sales.vue'), SalesCntrlr],
  'app.cart': [() => import('./Sales/cart.vue'), SalesCntrlr],
  'app.payment': [() => import('./Sales/Payments.vue'), SalesCntrlr],
  'app.checkOut': [() => import('./Sales/CheckOut.vue'), SalesCntrlr],
  'app.managesales': [() => import('./Sales/manageSales.vue'), SalesCntrlr],

  // Receipts, invoices and returns
  'app.salesreturns': [() => import('./SalesReturns/salesReturns.vue'), SalesReturnsCntrlr],
  'app.returnscart': [() => import('./SalesReturns/returnCart.vue'), SalesReturnsCntrlr],
  'app.purchasereturns': [() => import('./Receivings/purchaseReturns.vue'), PurchaseReturnsCntrlr],
  'app.purchasereturnscart': [() => import('./Receivings/purchaseReturnsCart.vue'), PurchaseReturnsCntrlr],

  // Purchasing and credit accounts
  'app.receivings': [() => import('./Receivings/Receivings.vue'), ReceivingsCntrlr],
  'app.cartReceive': [() => import('./Receivings/CartReceive.vue'), ReceivingsCntrlr],
  'app.recpayment': [() => import('./Receivings/PaymentsReceivings.vue'), ReceivingsCntrlr],
  'app.orderItems': [() => import('./Placeorder/orderItems.vue'), OrderItemsCntrlr],
  'app.ItemstoBordered': [() => import('./Placeorder/ItemstoBordered.vue'), OrderItemsCntrlr],
  'app.payments': [() => import('./Payments/home.vue'), paymentsHome],
  'app.paymentsView': [() => import('./Payments/paymentsView.vue'), PaymentCntrlr],
  'app.creditPayments': [() => import('./Payments/creditPaymentsCart.vue'), PaymentCntrlr],
  'app.creditReceivableReport': [
    () => import('./Payments/creditReceivableReport.vue'),
    creditReceivableReportCntrlr,
  ],
  'app.creditReceivableReportByDate': [
    () => import('./Payments/creditReceivableReport.vue'),
    creditReceivableReportCntrlr,
  ],

  // Report screens
  'app.reports': [() => import('./Reports/Reports.vue'), ReportsCntrlr],
  'app.graphicalrep': [() => import('./Reports/Reports.vue'), ReportsCntrlr],
  'app.summaryrep': [() => import('./Reports/Reports.vue'), ReportsCntrlr],
  'app.detailedrep': [() => import('./Reports/Reports.vue'), ReportsCntrlr],
  'app.inventoryrep': [() => import('./Reports/Reports.vue'), ReportsCntrlr],
  'app.repgraph': [() => import('./Reports/chartReport.vue'), ReportsCntrlr],
  'app.custrep': [() => import('./Reports/chartReport.vue'), ReportsCntrlr],
  'app.itemrep': [() => import('./Reports/chartReport.vue'), ReportsCntrlr],
  'app.salerep': [() => import('./Reports/chartReport.vue'), ReportsCntrlr],
  'app.suprep': [() => import('./Reports/chartReport.vue'), ReportsCntrlr],
  'app.catsumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.custsumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.dissumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.empsumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.itemsumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.paymentsumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.salesumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.suppliersumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.taxsumrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.saledetailedrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.recdetailedrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.custdetailedrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.disdetailedrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.empdetailedrep': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.lowinventory': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],
  'app.inventorysum': [() => import('./Reports/tableReport.vue'), ReportsCntrlr],

  // Restaurant service
  'app.restaurant': [() => import('./Restaurant/RestaurantMain.vue'), RestaurantCntrlr],
  'app.takeOrder': [() => import('./Restaurant/TakeOrder.vue'), TakeOrderCntrlr],
  'app.restaurantCart': [() => import('./Restaurant/Restaurantcart.vue'), TakeOrderCntrlr],
  'app.restkotcart': [() => import('./Restaurant/restaurantKOTCart.vue'), TakeOrderCntrlr],
  'app.showkotdets': [() => import('./Restaurant/showKOTs.vue'), TakeOrderCntrlr],
  'app.restaurantpayment': [() => import('./Restaurant/PaymentRestaurant.vue'), TakeOrderCntrlr],
  'app.restaurantcheckOut': [() => import('./Restaurant/checkoutRestaurant.vue'), TakeOrderCntrlr],
  'app.reservationsMain': [() => import('./Reservations/reservationsMain.vue'), ReservationCntrlr],

  // Order intake channels
  'app.homeDeliveryRetail': [() => import('./HomeDelivery/homeDeliveryRetail.vue'), HomeDeliveryRetailCntrlr],
  'app.counterOrder': [() => import('./CounterOrder/counterOrders.vue'), counterOrdersCntrlr],
  'app.counterPayment': [() => import('./CounterOrder/counterPayments.vue'), counterOrdersCntrlr],
  'app.appointments': [() => import('./Saloon/appointments.vue'), AppointmentCntrl],

  // CRM, loyalty and feedback
  'app.customersLoyality': [() => import('./LoyaltyCards/loyaltyCards.vue'), customersLoyalityCntrlr],
  'app.loyaltyRules': [() => import('./LoyaltyRules/loyaltyRules.vue'), loyaltyCntrlr],
  'app.promo': [() => import('./Promo/crm.vue'), promoCntrlr],
  'app.campaign': [() => import('./Promo/index.vue'), promoCntrlr],
  'app.crmTemplates': [() => import('./Promo/crmTemplates.vue'), crmTemplatesCntrlr],
  'app.visit': [() => import('./Promo/visits.vue'), visitsCntrlr],
  'app.allSchedule': [() => import('./Promo/allSchedule.vue'), allScheduleCntrlr],
  'app.allWisher': [() => import('./Promo/allWisher.vue'), allWisherCntrlr],
  'app.allDND': [() => import('./Promo/allDND.vue'), allDNDCntrlr],
  'app.autoReporter': [() => import('./Promo/autoReporter.vue'), autoReporter],
  'app.templateApproval': [() => import('./Promo/templateApproval.vue'), newCrmTemplateCntrls],
  'app.feedback-main': [() => import('./Feedback/feedbackMainPage.vue'), FeedbackCntrlr],
  'app.feedback-form': [() => import('./Feedback/feedbackgenerate.vue'), FeedbackCntrlr],
  'app.feedback-reports': [() => import('./Feedback/feedbackReports.vue'), FeedbackCntrlr],

  // Owner's remote dashboard
  'app.iotHome': [() => import('./iotTemplates/iotHome.vue'), iotHomeCntrlr],
  'app.iHome': [() => import('./iotTemplates/iotHome.vue'), iHomeCntrlr],
  'app.iotCustomers': [() => import('./iotTemplates/iotList.vue'), iotListCntrlr],
  'app.iotItems': [() => import('./iotTemplates/iotList.vue'), iotListCntrlr],
  'app.iotItemKits': [() => import('./iotTemplates/iotList.vue'), iotListCntrlr],
  'app.iotEmployees': [() => import('./iotTemplates/iotList.vue'), iotListCntrlr],
  'app.iotSuppliers': [() => import('./iotTemplates/iotList.vue'), iotListCntrlr],
  'app.iotGiftCards': [() => import('./iotTemplates/iotList.vue'), iotListCntrlr],
  'app.iotReports': [() => import('./iotTemplates/iotReports.vue'), iotReportsCntrlr],
  'app.iotGraphicalReports': [() => import('./iotTemplates/iotReports.vue'), iotReportsCntrlr],
  'app.iotSummaryReports': [() => import('./iotTemplates/iotReports.vue'), iotReportsCntrlr],
  'app.iotDetailedReports': [() => import('./iotTemplates/iotReports.vue'), iotReportsCntrlr],
  'app.iotInventoryReports': [() => import('./iotTemplates/iotReports.vue'), iotReportsCntrlr],
  'app.iotSaleSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotItemSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotCatagorySumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotCustomerSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotDiscountSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotEmployeeSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotPaymentsSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotSuppliersSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotTaxSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotCatagoryGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotCustomerGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotDiscountGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotEmployeesGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotItemsGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotPaymentsGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotSalesGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotSupplierGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotTaxGraphRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotSalesDetRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotRecDetRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotCustDetRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotDisDetRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotEmpDetRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotLowInvRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
  'app.iotInvSumRep': [() => import('./iotTemplates/iotReport.vue'), iotReportsCntrlr],
}

/** The menu and the header around every screen. */
export const frame: ScreenFiles = [() => import('./Common/menu.vue'), AppCntrlr]

/** In place of a screen that is not built, or fails. */
export const notAvailable: Template = () => import('./Common/notAvailable.vue')
