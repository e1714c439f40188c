/*
 * Lists the kinds of masters as cards and opens the dialog that belongs to a card. Installing it
 * gives a screen the cards that fit the type of shop, a function to open one and another to close
 * it. Opening builds a fresh dialog scope on the extended screen, puts it into a modal with the
 * card's template and removes the modal that was there before. The picks for a profile live on the
 * screen and not in the dialog, so they outlast it.
 */
import { getCurrentScope } from 'vue'
import { rootState, type RootState } from '@/state/rootState'
import { install } from '@/state/scope'
import { withScreen } from '@/frame/dialogs/screenDialog'
import type { CommonToolkit } from '@/frame/commonToolkit'
import { createModal, removeModal, type Modal } from '@/frame/dialogs/modals'
import type { Template } from '@/frame/navigation/screen'
import { attributeDialog } from './attributeDialog'
import { itemSettingsDialog } from './itemSettingsDialog'
import type { MasterScreen } from './masterDialog'
import { plainMasterDialog } from './plainMasterDialog'
import { category, discount, manufacturer, rack, subCategory, tax, unit } from './plainMasters'
import { noPicks, profileDialog, type ProfilePicks } from './profileDialog'
import { chargeDialog, slabDialog } from './rateListDialog'

interface Card {
  comment: string
  description: string
  buttonValue: string
  /** The one kind of shop that has it; all have it otherwise. */
  appType?: string
  template: Template
  /**
   * Called anew at each opening. The picks are part of the parameter because the profile dialog
   * keeps them there; the other dialogs receive the same screen.
   */
  dialog(screen: MasterScreen & { profilePicks: ProfilePicks }): RootState
}

/**
 * Shared by the cards that differ only in the master given to plainMasterDialog. The import runs
 * when the template is asked for, not when this module loads.
 */
const plain = () => import('@/screens/AppSettingConfig/PlainMaster.vue')

/**
 * The keys are what callers pass to AppConfigCardClick, and their order is the order of the cards
 * on the screen. Checking with satisfies keeps the literal keys, from which CardName is derived; a
 * plain type annotation would widen them to string.
 */
const cards = {
  Categories: {
    comment: 'Configure Categories info Here',
    description: 'Name,Discription',
    buttonValue: 'Change Categories Settings',
    template: plain,
    dialog: plainMasterDialog(category),
  },
  Discount: {
    comment: 'Configure Discount info Here',
    description: 'Name, Discount',
    buttonValue: 'Change Discount Settings',
    template: plain,
    dialog: plainMasterDialog(discount),
  },
  Tax: {
    comment: 'Configure Tax info Here',
    description: 'Name,Discription',
    buttonValue: 'Change Tax Settings',
    template: plain,
    dialog: plainMasterDialog(tax),
  },
  Unit: {
    comment: 'Configure Unit info Here',
    description: 'Name, Discription',
    buttonValue: 'Change Unit Settings',
    template: plain,
    dialog: plainMasterDialog(unit),
  },
  Attributes: {
    comment: 'Attribute Manager',
    description: 'color, size',
    buttonValue: 'Change',
    template: () => import('@/screens/AppSettingConfig/AddAttribute.vue'),
    dialog: attributeDialog,
  },
  'Tax Slabs': {
    comment: 'Configure Slabs info Here',
    description: 'Name, Discription',
    buttonValue: 'Change slabs Settings',
    appType: 'retail',
    template: () => import('@/screens/AppSettingConfig/AddSlabs.vue'),
    dialog: slabDialog,
  },
  Rack: {
    comment: 'Configure Rack info Here',
    description: 'Name, Discription',
    buttonValue: 'Change rack Setting',
    appType: 'pharmacy',
    template: plain,
    dialog: plainMasterDialog(rack),
  },
  SubCategory: {
    comment: 'Configure sub-category info Here',
    description: 'Name, Discription',
    buttonValue: 'Change sub-category Setting',
    appType: 'pharmacy',
    template: plain,
    dialog: plainMasterDialog(subCategory),
  },
  Manufacturer: {
    comment: 'Configure Manufacturer info Here',
    description: 'Name, Discription',
    buttonValue: 'Change Manufacturer Setting',
    appType: 'pharmacy',
    template: plain,
    dialog: plainMasterDialog(manufacturer),
  },
  Charges: {
    comment: 'Configure Charges info Here',
    description: 'Name, Discription',
    buttonValue: 'Change charges Settings',
    appType: 'restaurant',
    template: () => import('@/screens/AppSettingConfig/AddCharges.vue'),
    dialog: chargeDialog,
  },
  Profiles: {
    comment: 'Configure Profiles info Here',
    description: 'Name, Discription',
    buttonValue: 'Change profiles Settings',
    appType: 'restaurant',
    template: () => import('@/screens/AppSettingConfig/AddProfiles.vue'),
    dialog: profileDialog,
  },
  Settings: {
    comment: 'Item Management settings',
    description: 'Settings of item management',
    buttonValue: 'Item Settings',
    template: () => import('@/screens/AppSettingConfig/ItemSettings.vue'),
    dialog: itemSettingsDialog,
  },
} satisfies Record<string, Card>

export type CardName = keyof typeof cards

/**
 * Without a shop type this gives the six cards that have no appType. 'retail' adds Tax Slabs and
 * makes seven, 'restaurant' makes eight and 'pharmacy' nine. The cast is needed because
 * Object.entries types its keys as plain strings.
 */
const cardsOf = (shop?: string) =>
  Object.entries<Card>(cards)
    .filter(([, { appType }]) => !appType || appType === shop)
    .map(([name, card]) => ({ ...card, name: name as CardName }))

/**
 * The dialogs in which masters are kept. Screens that need one open it by the name of its card:
 * `AppConfigCardClick('Attributes')`.
 */
export function installMasterDialogs<S extends RootState & CommonToolkit>(screen: S) {
  // Vue knows a current scope only while a setup or an effect scope is running, so
  // installMasterDialogs must be called inside one. It is kept for the clicks, which come later
  // and outside of it.
  const owner = getCurrentScope()!
  // The modal opened last. Closing does not reset it, so removeModal can be given undefined or a
  // modal that is already gone.
  let dialog: Modal | undefined

  const scope = install(screen, {
    AppConfig: cardsOf(rootState.appType),
    profilePicks: noPicks(),

    async AppConfigCardClick(name: CardName): Promise<void> {
      // Looked up in the whole table and not in AppConfig, so a screen can open a card that the
      // list leaves out for this type of shop.
      const { template, dialog: fill }: Card = cards[name]
      // Run inside the owner so that computed values and watchers made by the dialog stop together
      // with the screen. That covers the synchronous part; the loading is awaited outside.
      const opened = await owner.run(() => withScreen(createModal(template, fill(scope))))
      // A double tap asks for two; the last one stays.
      removeModal(dialog)
      // No await lies between the removal and this line, so two openings cannot cross here and
      // leave a modal that nobody holds.
      dialog = opened
      dialog!.show()
    },
    closeMasterDialog: () => removeModal(dialog),
  })
  return scope
}
