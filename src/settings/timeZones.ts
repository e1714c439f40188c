/** Name in the time zone database, offset of its standard time, places. */
const zones = `
Pacific/Midway -11:00 Midway Island, Samoa
America/Adak -10:00 Hawaii-Aleutian
Etc/GMT+10 -10:00 Hawaii
Pacific/Marquesas -09:30 Marquesas Islands
Pacific/Gambier -09:00 Gambier Islands
America/Anchorage -09:00 Alaska
America/Ensenada -08:00 Tijuana, Baja California
Etc/GMT+8 -08:00 Pitcairn Islands
America/Los_Angeles -08:00 Pacific Time (US & Canada)
America/Denver -07:00 Mountain Time (US & Canada)
America/Chihuahua -06:00 Chihuahua
America/Dawson_Creek -07:00 Dawson Creek, Fort St. John
America/Belize -06:00 Belize, Central America
America/Cancun -05:00 Cancun, Chetumal
Chile/EasterIsland -06:00 Easter Island
America/Chicago -06:00 Central Time (US & Canada)
America/New_York -05:00 Eastern Time (US & Canada)
America/Havana -05:00 Cuba
America/Bogota -05:00 Bogota, Lima, Quito
America/Caracas -04:00 Caracas
America/Santiago -04:00 Santiago
America/La_Paz -04:00 La Paz
Atlantic/Stanley -04:00 Faukland Islands
America/Campo_Grande -04:00 Campo Grande, Cuiaba
America/Goose_Bay -04:00 Atlantic Time (Goose Bay)
America/Glace_Bay -04:00 Atlantic Time (Canada)
America/St_Johns -03:30 Newfoundland
America/Araguaina -03:00 UTC-3
America/Montevideo -03:00 Montevideo
America/Miquelon -03:00 Miquelon, St. Pierre
America/Godthab -02:00 Greenland
America/Argentina/Buenos_Aires -03:00 Buenos Aires
America/Sao_Paulo -03:00 Brasilia, Sao Paulo
America/Noronha -02:00 Fernando de Noronha
Atlantic/Cape_Verde -01:00 Cape Verde Is.
Atlantic/Azores -01:00 Azores
Europe/Belfast 0 Greenwich Mean Time : Belfast
Europe/Dublin 0 Greenwich Mean Time : Dublin
Europe/Lisbon 0 Greenwich Mean Time : Lisbon
Europe/London 0 Greenwich Mean Time : London
Africa/Abidjan 0 Abidjan, Monrovia, Reykjavik
Europe/Amsterdam +01:00 Amsterdam, Berlin, Bern, Rome, Stockholm, Vienna
Europe/Belgrade +01:00 Belgrade, Bratislava, Budapest, Ljubljana, Prague
Europe/Brussels +01:00 Brussels, Copenhagen, Madrid, Paris
Africa/Algiers +01:00 Algiers, West Central Africa
Africa/Windhoek +02:00 Windhoek
Asia/Beirut +02:00 Beirut
Africa/Cairo +02:00 Cairo
Asia/Gaza +02:00 Gaza
Africa/Blantyre +02:00 Harare, Pretoria
Asia/Jerusalem +02:00 Jerusalem
Europe/Minsk +03:00 Minsk
Asia/Damascus +03:00 Damascus
Europe/Moscow +03:00 Moscow, St. Petersburg, Volgograd
Africa/Addis_Ababa +03:00 Addis Ababa, Nairobi
Asia/Tehran +03:30 Tehran
Asia/Dubai +04:00 Abu Dhabi, Muscat
Asia/Yerevan +04:00 Yerevan
Asia/Kabul +04:30 Kabul
Asia/Baku +04:00 Baku
Asia/Yekaterinburg +05:00 Ekaterinburg
Asia/Tashkent +05:00 Tashkent
Asia/Kolkata +05:30 Chennai, Kolkata, Mumbai, New Delhi
Asia/Katmandu +05:45 Kathmandu
Asia/Dhaka +06:00 Dhaka
Asia/Novosibirsk +07:00 Novosibirsk
Asia/Rangoon +06:30 Yangon (Rangoon)
Asia/Bangkok +07:00 Bangkok, Hanoi, Jakarta
Asia/Krasnoyarsk +07:00 Krasnoyarsk
Asia/Hong_Kong +08:00 Beijing, Chongqing, Hong Kong
Asia/Irkutsk +08:00 Irkutsk
Australia/Perth +08:00 Perth
Australia/Eucla +08:45 Eucla
Asia/Tokyo +09:00 Osaka, Sapporo, Tokyo
Asia/Seoul +09:00 Seoul
Asia/Yakutsk +09:00 Yakutsk
Australia/Adelaide +09:30 Adelaide
Australia/Darwin +09:30 Darwin
Australia/Brisbane +10:00 Brisbane
Australia/Hobart +10:00 Hobart
Asia/Vladivostok +10:00 Vladivostok
Australia/Lord_Howe +10:30 Lord Howe Island
Etc/GMT-11 +11:00 Solomon Is., New Caledonia
Asia/Magadan +11:00 Magadan
Pacific/Norfolk +11:00 Norfolk Island
Asia/Anadyr +12:00 Anadyr
Pacific/Auckland +12:00 Auckland, Wellington
Etc/GMT-12 +12:00 Fiji, Kamchatka, Marshall Is.
Pacific/Chatham +12:45 Chatham Islands
Pacific/Tongatapu +13:00 Nuku'alofa
Pacific/Kiritimati +14:00 Kiritimati`

/**
 * Worked out once, when the module loads, and kept in the order of the table. The trim takes away
 * the line break after the opening backtick; without it the list would begin with an entry that
 * has an empty value and "undefined" in its text. Each remaining line becomes one entry, so a
 * blank line inside the table would do the same harm.
 */
export const timeZones = zones
  .trim()
  .split('\n')
  .map((line) => {
    // The first two spaces are the borders: name, offset, and the rest is places. Neither name nor
    // offset may therefore contain a space, while places may have as many as they like.
    // "America/Denver -07:00 Mountain Time (US & Canada)" gives the value "America/Denver", the
    // offset "-07:00" and five pieces of place. The default is for the type only, since split
    // returns at least one string.
    const [value = '', offset, ...places] = line.split(' ')
    // Joining with the same single space restores the places as they were written. Only an offset
    // written exactly "0" is dropped: London becomes "(GMT) Greenwich Mean Time : London",
    // Kathmandu "(GMT+05:45) Kathmandu". The offset is taken from its column and not from the
    // name, because names such as Etc/GMT+10 count the other way round and mean -10:00. It is
    // label text, so it stays the same during summer time.
    return { value, text: `(GMT${offset === '0' ? '' : offset}) ${places.join(' ')}` }
  })
