import { plainLetters } from '@/core/find-words'
import type { Place } from '../faith-keys'

export type City = Place & { key: string; country: string; tz: string }

/** By country and time zone: each city with its latitude and longitude, from GeoNames (CC BY 4.0). */
const TABLE = `
PK Asia/Karachi
Karachi 24.86 67, Lahore 31.56 74.35, Islamabad 33.72 73.04, Rawalpindi 33.6 73.05, Faisalabad 31.42 73.09,
Multan 30.2 71.48, Peshawar 34.01 71.58, Quetta 30.18 67, Hyderabad 25.39 68.37, Sialkot 32.49 74.53,
Gujranwala 32.16 74.19, Bahawalpur 29.4 71.68, Sargodha 32.09 72.67, Sukkur 27.7 68.86, Larkana 27.56 68.21,
Sheikhupura 31.71 73.99, Mardan 34.2 72.05, Abbottabad 34.15 73.21, Gujrat 32.57 74.08, Jhang 31.27 72.32,
Rahim Yar Khan 28.42 70.3, Sahiwal 30.67 73.1, Okara 30.81 73.45, Dera Ghazi Khan 30.05 70.64,
Dera Ismail Khan 31.83 70.9, Mirpur (AJK) 33.15 73.75, Muzaffarabad 34.37 73.47, Gilgit 35.92 74.31,
Skardu 35.3 75.63, Mingora (Swat) 34.78 72.36, Kasur 31.12 74.45, Chiniot 31.72 72.98, Jhelum 32.93 73.73,
Wah Cantt 33.77 72.75, Nawabshah 26.24 68.4, Mirpur Khas 25.53 69.01, Turbat 26 63.05, Gwadar 25.12 62.33,
Kohat 33.58 71.45, Bannu 32.99 70.6, Attock 33.77 72.36, Chakwal 32.93 72.85, Khanewal 30.3 71.93, Vehari 30.05 72.35,
Mianwali 32.58 71.53
IN Asia/Kolkata
Delhi 28.65 77.23, Mumbai 19.07 72.88, Hyderabad (India) 17.38 78.46, Lucknow 26.84 80.92, Kolkata 22.56 88.36,
Bengaluru 12.97 77.59, Chennai 13.09 80.28, Srinagar 34.09 74.81, Ahmedabad 23.03 72.59
BD Asia/Dhaka
Dhaka 23.71 90.41, Chittagong 22.34 91.83, Sylhet 24.9 91.87
GB Europe/London
London 51.51 -0.13, Birmingham 52.48 -1.9, Manchester 53.48 -2.24, Bradford 53.79 -1.75, Glasgow 55.87 -4.26,
Leicester 52.64 -1.13, Luton 51.88 -0.42, Edinburgh 55.95 -3.2, Cardiff 51.48 -3.18, Leeds 53.8 -1.55,
Sheffield 53.38 -1.47, Liverpool 53.41 -2.98, Bristol 51.46 -2.6, Nottingham 52.95 -1.15, Blackburn 53.75 -2.48,
Oldham 53.54 -2.12, Bolton 53.58 -2.43, Rochdale 53.62 -2.16, Huddersfield 53.65 -1.78, Dewsbury 53.69 -1.63,
Slough 51.51 -0.6, High Wycombe 51.63 -0.75, Coventry 52.41 -1.51, Stoke-on-Trent 53 -2.19,
Newcastle upon Tyne 54.97 -1.61, Preston 53.76 -2.7, Burnley 53.8 -2.23, Peterborough 52.57 -0.25,
Middlesbrough 54.58 -1.23, Derby 52.92 -1.48, Wolverhampton 52.59 -2.12, Walsall 52.59 -1.98, Reading 51.46 -0.97,
Milton Keynes 52.04 -0.76, Watford 51.66 -0.4, Ilford 51.56 0.07, Oxford 51.75 -1.26, Cambridge 52.2 0.12,
Southampton 50.9 -1.4, Swansea 51.62 -3.94, Dundee 56.47 -2.97, Aberdeen 57.15 -2.09, Belfast 54.6 -5.93
IE Europe/Dublin
Dublin 53.33 -6.25
AE Asia/Dubai
Dubai 25.08 55.31, Abu Dhabi 24.45 54.4, Sharjah 25.34 55.41, Ajman 25.4 55.48, Al Ain 24.19 55.76,
Ras Al Khaimah 25.79 55.94
SA Asia/Riyadh
Riyadh 24.69 46.72, Jeddah 21.49 39.19, Makkah 21.39 39.86, Madinah 24.47 39.61, Dammam 26.43 50.1,
Khobar 26.28 50.21, Taif 21.27 40.42
QA Asia/Qatar
Doha 25.29 51.53
KW Asia/Kuwait
Kuwait City 29.37 47.98
BH Asia/Bahrain
Manama 26.23 50.59
OM Asia/Muscat
Muscat 23.58 58.41, Salalah 17.02 54.09, Sohar 24.35 56.71
US America/New_York
New York 40.71 -74.01, Washington DC 38.9 -77.04
US America/Detroit
Dearborn 42.32 -83.18
US America/Chicago
Chicago 41.85 -87.65, Houston 29.76 -95.36, Dallas 32.78 -96.81
US America/Los_Angeles
Los Angeles 34.05 -118.24
CA America/Toronto
Toronto 43.7 -79.42, Mississauga 43.58 -79.66, Montreal 45.51 -73.59
CA America/Edmonton
Calgary 51.05 -114.09
CA America/Vancouver
Vancouver 49.28 -123.12
AU Australia/Sydney
Sydney -33.87 151.21
AU Australia/Melbourne
Melbourne -37.81 144.96
NZ Pacific/Auckland
Auckland -36.85 174.76
NO Europe/Oslo
Oslo 59.91 10.75
SE Europe/Stockholm
Stockholm 59.33 18.07
DK Europe/Copenhagen
Copenhagen 55.68 12.57
DE Europe/Berlin
Berlin 52.52 13.41, Frankfurt 50.12 8.68
FR Europe/Paris
Paris 48.85 2.35
BE Europe/Brussels
Brussels 50.85 4.35
NL Europe/Amsterdam
Amsterdam 52.37 4.89
ES Europe/Madrid
Madrid 40.42 -3.7, Barcelona 41.39 2.16
IT Europe/Rome
Milan 45.46 9.19, Rome 41.89 12.51
GR Europe/Athens
Athens 37.98 23.73
TR Europe/Istanbul
Istanbul 41.01 28.95, Ankara 39.92 32.85
EG Africa/Cairo
Cairo 30.06 31.25
JO Asia/Amman
Amman 31.96 35.95
LB Asia/Beirut
Beirut 33.89 35.5
IQ Asia/Baghdad
Baghdad 33.34 44.4
IR Asia/Tehran
Tehran 35.69 51.42
AF Asia/Kabul
Kabul 34.53 69.17
UZ Asia/Tashkent
Tashkent 41.26 69.22
MY Asia/Kuala_Lumpur
Kuala Lumpur 3.14 101.69
SG Asia/Singapore
Singapore 1.35 103.82
ID Asia/Jakarta
Jakarta -6.21 106.85
HK Asia/Hong_Kong
Hong Kong 22.28 114.17
JP Asia/Tokyo
Tokyo 35.69 139.69
KE Africa/Nairobi
Nairobi -1.28 36.82
NG Africa/Lagos
Lagos 6.45 3.39
ZA Africa/Johannesburg
Johannesburg -26.2 28.04, Cape Town -33.93 18.42
MA Africa/Casablanca
Casablanca 33.59 -7.61
`

/** Cities whose key isn't their name: stored settings hold it. */
const OWN_KEYS: Record<string, string> = {
  'Mirpur (AJK)': 'pk-mirpur',
  'Mingora (Swat)': 'pk-mingora',
  'Wah Cantt': 'pk-wah',
  'Hyderabad (India)': 'in-hyderabad',
  'Stoke-on-Trent': 'gb-stoke',
  'Newcastle upon Tyne': 'gb-newcastle',
  'Washington DC': 'us-washington',
}

export const COUNTRY_NAME: Record<string, string> = {
  PK: 'Pakistan',
  IN: 'India',
  BD: 'Bangladesh',
  GB: 'United Kingdom',
  IE: 'Ireland',
  AE: 'United Arab Emirates',
  SA: 'Saudi Arabia',
  KW: 'Kuwait',
  QA: 'Qatar',
  BH: 'Bahrain',
  OM: 'Oman',
  US: 'United States',
  CA: 'Canada',
  AU: 'Australia',
  NZ: 'New Zealand',
  NO: 'Norway',
  SE: 'Sweden',
  DK: 'Denmark',
  DE: 'Germany',
  FR: 'France',
  BE: 'Belgium',
  NL: 'Netherlands',
  ES: 'Spain',
  IT: 'Italy',
  GR: 'Greece',
  TR: 'Turkey',
  EG: 'Egypt',
  JO: 'Jordan',
  LB: 'Lebanon',
  IQ: 'Iraq',
  IR: 'Iran',
  AF: 'Afghanistan',
  MY: 'Malaysia',
  SG: 'Singapore',
  ID: 'Indonesia',
  KE: 'Kenya',
  NG: 'Nigeria',
  ZA: 'South Africa',
  MA: 'Morocco',
  HK: 'Hong Kong',
  JP: 'Japan',
  UZ: 'Uzbekistan',
}

function readTable(): City[] {
  const cities: City[] = []
  let country = ''
  let tz = ''
  for (const line of TABLE.trim().split('\n')) {
    const zone = /^([A-Z]{2}) (\S+\/\S+)$/.exec(line)
    if (zone) [, country = '', tz = ''] = zone
    else {
      for (const [, name = '', lat, lon] of line.matchAll(/([^,]+?) (-?[\d.]+) (-?[\d.]+)(?:, ?|$)/g)) {
        const key = OWN_KEYS[name] ?? `${country} ${name}`.toLowerCase().replace(/[^a-z0-9]+/g, '-')
        cities.push({ key, name, country, tz, lat: Number(lat), lon: Number(lon) })
      }
    }
  }
  return cities
}

let read: City[] | undefined
export function cities(): readonly City[] {
  read ??= readTable()
  return read
}

export const cityByKey = (key: string | null): City | null => cities().find((city) => city.key === key) ?? null

const fold = (text: string) =>
  plainLetters(text)
    .replace(/[^a-z0-9]+/g, ' ')
    .trim()

/** Those whose name begins with the words, then those that hold them or whose country begins with them. */
export function searchCities(words: string, limit = 30): City[] {
  const wanted = fold(words)
  if (wanted === '') return cities().slice(0, limit)
  const first = cities().filter(({ name }) => fold(name).startsWith(wanted))
  const others = cities().filter(
    ({ name, country }) => fold(name).includes(wanted) || fold(COUNTRY_NAME[country] ?? '').startsWith(wanted),
  )
  return [...new Set([...first, ...others])].slice(0, limit)
}
