/*
 * Describes the general settings form as groups of rows, each row naming its label, the path of
 * its value in the settings document and, where needed, a check. The rows are chosen by the type
 * of shop, by the place the page goes back to and by switches in the draft itself. Nothing is
 * stored or written here: the result is worked out afresh from the screen on each call, so rows
 * that depend on a switch appear only when the function is called again after the switch has
 * changed. The checks share one convention, in which undefined means accepted and a text is the
 * reason for refusing.
 */
import type { RootState } from '@/state/rootState'
import { isOn, isSalon, type SettingsDocument } from '@/documents/settingsDocument'
import { gstUtils } from '@/connection/gstUtils'
import { byName } from '@/frame/finding/inOrder'
import { isPercent } from './masterDialog'
import type { SettingGroup, SettingRow } from './settingRows'

/** What the page reads from its screen. */
export interface GeneralSettingsScreen extends RootState {
  /**
   * Only the value 'app.promo' makes a difference: it leaves out the return policy, the tax
   * switch, the default discount and the number of decimals.
   */
  goBackTo?: string
  draft?: SettingsDocument
  /**
   * Shown as a row without a field path, so it is not edited on this form.
   */
  panNumber: string
  profileList: readonly { id: number; name: string }[]
}

function wrongGstin(gstin: string): string | undefined {
  // A text from the validation is taken as the complaint to show. Any other result, whatever it
  // holds, counts as acceptance.
  const owner = gstUtils.validateGSTIN(gstin)
  return typeof owner === 'string' ? owner : undefined
}

/** A day, in minutes: tables are not kept for longer. */
const longestReservation = 1440

/**
 * Meant to be spread into a list, where the empty array adds no row. The rows are an argument and
 * so are built before the condition is looked at: expressions inside them must also work when the
 * rows stay hidden, as the sorting of the tax profiles does for shops that are not restaurants.
 */
const when = (condition: unknown, rows: SettingRow[]): SettingRow[] => (condition ? rows : [])

/**
 * Returns a list because the number of groups varies: one while SMS is off, two while it is on.
 * The caller spreads it between the sales and e-mail groups.
 */
function smsSetting(settings: SettingsDocument): SettingGroup[] {
  const { enableSMS } = settings
  const isEnabled = isOn(enableSMS?.value)
  // The main switch stays visible in either state, since it is the only way to bring the others
  // back. The appointment row needs two conditions, SMS on and a salon, because its when stands
  // inside the other.
  const switches: SettingGroup = {
    heading: 'SMS',
    rows: [
      { kind: 'check', label: 'Enable SMS', field: ['enableSMS', 'value'], wide: true },
      ...when(isEnabled, [
        { kind: 'check', label: 'After Sales', field: ['enableSMS', 'afterSale'] },
        { kind: 'check', label: 'After Purchases', field: ['enableSMS', 'afterPurchase'] },
        { kind: 'check', label: 'To Owner', field: ['enableSMS', 'toOwner'] },
        { kind: 'check', label: 'Customer/Supplier', field: ['enableSMS', 'toCustomer'] },
        { kind: 'check', label: 'After Adding Customer', field: ['enableSMS', 'smsAfterAddingCustomer'] },
        ...when(isSalon(settings), [
          { kind: 'check', label: 'Appointments', field: ['enableSMS', 'appointment'] },
        ]),
      ]),
    ],
  }
  // Built even while SMS is off and then left out by the return below. The welcome text has a
  // condition of its own, the switch for newly added customers, so it appears once that is
  // pressed.
  const messages: SettingGroup = {
    note: 'Note: Use AMOUNT, CUSTOMER, COMPANY, DATE, SALEID to replace with corresponding values. Message length upto 160 chars will be counted as per 1 SMS and so on.',
    rows: [
      {
        kind: 'area',
        label: 'Change SMS Message after Sale/Purchase',
        field: ['enableSMS', 'saleSMS'],
        placeholder: 'Dear CUSTOMER, Bill is AMOUNT',
      },
      {
        kind: 'area',
        label: 'Change SMS Message for Credit Notifications',
        field: ['enableSMS', 'creditSMS'],
        placeholder: 'Dear CUSTOMER, Please pay AMOUNT before DATE',
      },
      ...when(isSalon(settings), [
        {
          kind: 'area',
          label: 'Change SMS Message for Appointments',
          field: ['enableSMS', 'appointmentSMS'],
          placeholder: 'Dear CUSTOMER, see you on DATE',
        },
      ]),
      ...when(isOn(enableSMS?.smsAfterAddingCustomer), [
        {
          kind: 'area',
          label: 'Change Welcome SMS Message for New Customers (SHORTHANDS COMING SOON)',
          field: ['enableSMS', 'smsMessageAfterAddingCustomer'],
          placeholder: 'Welcome thanks for joining COMPANY. We look forward to see you.',
        },
      ]),
    ],
  }
  return isEnabled ? [switches, messages] : [switches]
}

function emailSetting({ enableEmail }: SettingsDocument): SettingGroup {
  // The area for further addresses needs both this switch and toOthers. If toOthers is still on
  // while e-mail is switched off, the area is hidden all the same.
  const isEnabled = isOn(enableEmail?.value)
  return {
    heading: 'E-mail',
    rows: [
      { kind: 'check', label: 'Enable Email', field: ['enableEmail', 'value'], wide: true },
      ...when(isEnabled, [
        { kind: 'check', label: 'After Sales', field: ['enableEmail', 'afterSale'] },
        { kind: 'check', label: 'To Owner', field: ['enableEmail', 'toOwner'] },
        { kind: 'check', label: 'To Customer', field: ['enableEmail', 'toCustomer'] },
        { kind: 'check', label: 'To Others', field: ['enableEmail', 'toOthers'] },
      ]),
      ...when(isEnabled && isOn(enableEmail?.toOthers), [
        { kind: 'area', label: 'Enter emails seperated by comma(,)', field: ['enableEmail', 'othersEmail'] },
      ]),
    ],
  }
}

/**
 * The order of the groups is the order in the array: owner, sales, SMS, e-mail, the rest. The last
 * group is returned even when none of its rows apply, as for a lodging that is not a distributor,
 * so whoever draws the groups has to cope with an empty one.
 */
export function generalSettings(screen: GeneralSettingsScreen): SettingGroup[] {
  const settings = screen.draft
  // Until there is a draft there is no group at all; everything below relies on it being present.
  if (!settings) return []
  const { appType, goBackTo, panNumber, profileList } = screen
  const isRestaurant = appType === 'restaurant'
  const shop = isRestaurant ? 'Restaurant' : 'Company'
  // An absent goBackTo counts as selling too, so the full set of rows is the default.
  const isForSelling = goBackTo !== 'app.promo'
  // Each name becomes a number row whose path ends in that name. With taxes { CGST: 9, SGST: 9 }
  // and the view switched on, two rows appear, writing to tax.taxes.CGST and tax.taxes.SGST.
  // Without a taxes record there are none.
  const taxes = isOn(settings.tax?.viewAllTaxes) ? Object.keys(settings.tax.taxes ?? {}) : []

  return [
    {
      rows: [
        {
          kind: 'text',
          label: `${shop} Name`,
          field: ['ownersInfo', 'company'],
          required: `* ${shop} name is required`,
        },
        {
          kind: 'text',
          label: `${shop} Address`,
          field: ['ownersInfo', 'address'],
          required: `* ${shop} Address name is required`,
        },
        { kind: 'text', label: 'Website', field: ['ownersInfo', 'website'] },
        {
          kind: 'email',
          label: 'E-mail',
          field: ['ownersInfo', 'email'],
          invalid: '* Email must be in an correct email Format',
        },
        {
          kind: 'password',
          label: 'E-password',
          field: ['ownersInfo', 'emailPassword'],
          placeholder: 'Leave empty to keep it',
        },
        { kind: 'text', label: 'GSTIN', field: ['ownersInfo', 'gstin'], limit: 15, refusal: wrongGstin },
        { kind: 'shown', label: 'PAN', value: panNumber },
        {
          kind: 'tel',
          label: `${shop} Phone No.`,
          field: ['ownersInfo', 'phone'],
          required: `* ${shop} Phone Number name is required`,
        },
        { kind: 'tel', label: 'Fax', field: ['ownersInfo', 'fax'] },
      ],
    },
    {
      heading: 'Sales',
      rows: [
        ...when(isRestaurant, [
          {
            kind: 'tel',
            label: 'Min Reservation Duration',
            field: ['tableReservations', 'MinReservationDuration'],
            unit: 'min',
            // The pattern admits digits only, so an empty text, '-5' and '1.5' are refused before
            // the size matters. The text is then compared as a number: '1440' passes and '1441' is
            // refused.
            refusal: (minutes) =>
              /^\d+$/.test(minutes) && Number(minutes) <= longestReservation
                ? undefined
                : `Min Reservation Duration can be 0 to ${longestReservation} minutes`,
          },
        ]),
        ...taxes.map((name): SettingRow => ({
          kind: 'number',
          label: name,
          field: ['tax', 'taxes', name],
          placeholder: 'tax percent ',
          unit: '%',
        })),
        ...when(isForSelling, [
          {
            kind: 'text',
            label: 'Return Policy',
            field: ['returnPolicy', 'policyMessage'],
            required: '* Return Policy is required',
            wide: true,
          },
          { kind: 'check', label: 'Tax Included', field: ['tax', 'itemPricesIncludesTax'] },
          {
            kind: 'number',
            label: 'Default Sales Discount',
            unit: '%',
            field: ['discount', 'defaultSalesDiscount'],
            required: '* Enter Default sales discount',
            // At most two digits before the point and two after it: '12.5' and '99.99' pass, '100'
            // and '12.345' do not.
            refusal: (percent) =>
              isPercent(percent) ? undefined : 'Default Sales Discount can be 0 to 99.99 percent',
          },
          {
            kind: 'number',
            label: 'Digits After Decimal point',
            field: ['numberFormat', 'decimalDigits'],
            placeholder: 'Number Digits After Decimal Point',
            required: true,
            // Exactly one digit, so '10' is refused, and an empty text as well.
            refusal: (digits) =>
              /^\d$/.test(digits) ? undefined : 'Digits After Decimal point can be 0 to 9',
          },
        ]),
        {
          kind: 'choice',
          label: 'Round Off Method',
          field: ['numberFormat', 'roundOffMethod'],
          none: 'Select',
          choices: (settings.numberFormat?.roundOffOptions ?? []).map(({ name }) => ({
            text: name,
            value: name,
          })),
        },
      ],
    },
    ...smsSetting(settings),
    emailSetting(settings),
    {
      rows: [
        ...when(isOn(settings.ownersInfo?.isDistributor), [
          {
            kind: 'email',
            label: 'Distributor Email Id',
            field: ['ownersInfo', 'distributorEmail'],
            placeholder: 'Email Id',
            required: true,
          },
        ]),
        ...when(appType !== 'lodging', [
          { kind: 'check', label: 'Easy Mode', field: ['easyProcess', 'value'] },
        ]),
        ...when(isRestaurant, [
          {
            kind: 'choice',
            label: 'Default Tax Profile',
            field: ['taxProfile', 'id'],
            none: 'set Profile',
            choices: byName(profileList).map(({ id, name }) => ({ text: name, value: id })),
          },
        ]),
      ],
    },
  ]
}
