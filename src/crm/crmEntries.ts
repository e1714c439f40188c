import {
  albumsOutline,
  calendarClearOutline,
  calendarOutline,
  chatbubblesOutline,
  giftOutline,
  heartOutline,
  megaphoneOutline,
  optionsOutline,
  peopleOutline,
  personAddOutline,
  settingsOutline,
  sparklesOutline,
  storefrontOutline,
} from 'ionicons/icons'

/** The ways into the CRM, for its home and for the side menu of CRM apps. */
export const crmEntries = {
  people: [
    { label: 'Customers', key: 'app.customers', icon: peopleOutline },
    { label: 'Employees', key: 'promoEmployees', icon: personAddOutline },
    { label: 'Visit', key: 'app.visit', icon: storefrontOutline },
  ],
  /** Each with how many customers it is about today. */
  days: [
    { label: 'Birthday', key: 'birthday', icon: giftOutline },
    { label: 'Anniversary', key: 'anniversary', icon: heartOutline },
    { label: 'Bring Back Customer', key: 'bbc', icon: personAddOutline },
  ] as const,
  campaigns: [
    { label: 'Advanced Campaign', key: 'app.campaign', icon: megaphoneOutline },
    { label: 'All Campaigns', key: 'campaigns', icon: albumsOutline },
    { label: 'Schedule', key: 'schedule', icon: calendarOutline },
    { label: 'Deactivate Schedule', key: 'app.allSchedule', icon: calendarClearOutline },
    { label: 'Auto Wisher', key: 'wisher', icon: sparklesOutline },
    { label: 'Deactivate Wisher', key: 'app.allWisher', icon: optionsOutline },
    { label: 'Templates', key: 'app.crmTemplates', icon: chatbubblesOutline },
  ],
  settings: [{ label: 'Settings', key: 'app.storeConfig', icon: settingsOutline }],
}
