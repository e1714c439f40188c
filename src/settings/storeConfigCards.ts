/*
 * Builds the cards of a settings page from the given scope and APPCONFIG. The whole list is made
 * anew at each call, then cut down to the cards that apply and whose keys are in the scope's
 * menus. The cards keep the order in which they are written here, whatever the order of the menus.
 * Nothing is opened here: each card carries a function of the scope for its button.
 */
import {
  archiveOutline,
  barcodeOutline,
  cubeOutline,
  globeOutline,
  informationCircleOutline,
  receiptOutline,
  storefrontOutline,
  trashOutline,
} from 'ionicons/icons'
import { APPCONFIG } from '@/platform/APPCONFIG'
import type { StoreconfigScope } from './StoreconfigCntrlr'

interface Card {
  /**
   * Must equal an entry of the scope's menus letter for letter, or the card is left out.
   */
  key: string
  title: string
  text: string
  icon: string
  button: string
  /**
   * Handed over without its scope, so a function put here must not count on `this`.
   */
  open: () => unknown
  /**
   * Does not hide the card: the filter ignores it, and whoever draws the card has to heed it.
   */
  isDisabled?: boolean
  /** Where the card stands; everywhere if nothing is said. */
  when?: boolean
}

const change = 'Change Settings'

export function storeConfigCards(scope: StoreconfigScope): Card[] {
  const { bMarketing } = APPCONFIG
  const isRestaurant = scope.appType === 'restaurant'
  const cards: Card[] = [
    {
      key: 'general',
      title: 'General Settings',
      text: 'Configure General settings here Like Company name,Logo, phone number, etc.',
      icon: storefrontOutline,
      button: change,
      open: scope.generalConfModal,
    },
    {
      key: 'locale',
      title: 'Localization settings',
      text: 'Configure Localization settings here For eg, set language,timezone, date format, etc.',
      icon: globeOutline,
      button: change,
      open: scope.localeConfModal,
    },
    {
      key: 'adminProfile',
      title: 'About Me',
      text: 'About Me, Check free available space on your device.',
      icon: informationCircleOutline,
      button: 'About Me',
      open: scope.showAboutMe,
      isDisabled: scope.userRole !== 'adminProfile',
    },
    {
      key: 'reset',
      title: 'Factory Reset',
      text: 'Reset Database will reset all your data ...',
      icon: trashOutline,
      button: 'Open to Reset',
      open: scope.openFactoryResetModal,
      when: bMarketing,
    },
    {
      key: 'stock',
      title: 'Stock settings',
      text: 'Add Stock locations here You can add multiple stock locations if any.',
      icon: cubeOutline,
      button: change,
      open: scope.stockConfModal,
      isDisabled: true,
      when: bMarketing,
    },
    {
      key: 'receipt',
      title: 'Receipt settings',
      text: 'Configure Receipt Printer Settings here Like margin , format of receipt etc.',
      icon: receiptOutline,
      button: change,
      open: scope.printerConfModal,
      isDisabled: true,
    },
    {
      key: 'barcode',
      title: 'Barcode settings',
      text: 'Configure Barcode settings here Like length of barcode, type of barcode etc.',
      icon: barcodeOutline,
      button: change,
      open: scope.barcodeConfModal,
      isDisabled: true,
      when: bMarketing && !isRestaurant,
    },
    {
      key: 'backUp',
      title: 'Backup and Restore Settings',
      text: 'Backup Settings Here\nLike set backup folder, take backup, list restore points',
      icon: archiveOutline,
      button: 'Backup and Restore Settings',
      open: scope.openBackupSettingModal,
      when: bMarketing && !isRestaurant,
    },
  ]
  // The default stands in for undefined alone; false removes a card even if the menus name it.
  // With bMarketing false and the menus "general", "reset" and "receipt", the general and receipt
  // cards remain.
  return cards.filter(({ key, when = true }) => when && scope.menus.includes(key))
}
