/**
 * The document types behind each view that live feeds name. The client selects by these types instead of running
 * the view's own code over every document; the practice server makes its design documents from the same table.
 */
export const feedViews = {
  maindb: {
    'all_config_data/all_config_data': [
      'category',
      'subCategory',
      'unit',
      'rack',
      'manufacturer',
      'tax',
      'discount',
      'charge',
      'slab',
      'profile',
      'variant',
    ],
    'all_items_data/all_items_data': ['item'],
    'all_inventory_data/all_inventory_data': ['inventory'],
    'all_itemskits_data/all_itemskits_data': ['itemkit'],
    'all_customers_data/all_customers_data': ['customer'],
    'all_doctors_data/all_doctors_data': ['doctor'],
    'all_suppliers_data/all_suppliers_data': ['supplier'],
    'all_tables_orders_data/all_tables_orders_data': ['table'],
    'all_reservations_data/all_reservations_data': ['reservation'],
    'all_counter_orders_data/all_counter_orders_data': ['counterOrder'],
    'all_home_deliveries_data/all_home_deliveries_data': ['homeDelivery'],
    'all_saloon_data/all_resources': ['resource'],
    'all_room_data/all_elements': ['tariff', 'addOn', 'room'],
    'all_room_data/all_bookings': ['roomTrans'],
    'all_room_data/settings': ['kzHotelSettings'],
    'all_customersLoyality_data/all_customersLoyality_data': ['customersLoyality'],
    'all_auto_reports_data/all_auto_reports_data': ['autoReport'],
    'all_dnd_data/all_dnd_data': ['dnd'],
  },
  coredb: { 'all_feedback_form/all_feedback_form': ['feedback'] },
  // Employees are the one kind whose id has no type in front of a "_".
  _users: { 'employees/all': ['org.couchdb.user:'] },
} as const satisfies Record<string, Record<string, readonly string[]>>

/** Of a type that a view selects, the documents that it leaves out. */
export const leftOutOfFeeds: readonly string[] = ['customer_tags']
