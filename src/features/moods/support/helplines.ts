type HelpAction = { label: string; url: string }

export type Helpline = { name: string; line: string; actions: HelpAction[] }

export type RegionHelp = {
  region: string
  lines: Helpline[]
  emergency: { label: string; url: string | null }
  note?: string
}

const DIRECTORY: Helpline = {
  name: 'Find A Helpline',
  line: 'Free, confidential helplines around the world.',
  actions: [{ label: 'Open findahelpline.com', url: 'https://findahelpline.com' }],
}

const LOCAL_NUMBER = { label: 'In danger now? Call your local emergency number', url: null }

const ELSEWHERE: RegionHelp = { region: 'Wherever you are', lines: [DIRECTORY], emergency: LOCAL_NUMBER }

const call = (label: string, number: string): HelpAction => ({ label, url: `tel:${number}` })

/**
 * Only lines that somebody has called and found open. Still to be confirmed: Samaritans in Ireland (116 123), and in
 * Pakistan Taskeen (0316 827 5336) and Umang (0311 7786264).
 */
const REGIONS: Record<string, RegionHelp> = {
  US: {
    region: 'United States',
    lines: [
      {
        name: '988 Suicide and Crisis Lifeline',
        line: 'Call or text 988, or chat online. Free, any time. Press 2 or text AYUDA for Spanish.',
        actions: [
          call('Call 988', '988'),
          { label: 'Text 988', url: 'sms:988' },
          { label: 'Chat online', url: 'https://chat.988lifeline.org' },
        ],
      },
    ],
    emergency: { label: 'In danger now? Call 911', url: 'tel:911' },
  },
  GB: {
    region: 'United Kingdom',
    lines: [
      { name: 'Samaritans', line: '116 123, free, day or night.', actions: [call('Call 116 123', '116123')] },
      {
        name: 'Shout',
        line: 'Text SHOUT to 85258. Free, any time.',
        actions: [{ label: 'Text SHOUT', url: 'sms:85258?body=SHOUT' }],
      },
      {
        name: 'Childline, if you are under 19',
        line: '0800 1111, free, any time.',
        actions: [call('Call 0800 1111', '08001111')],
      },
    ],
    emergency: { label: 'In danger now? Call 999', url: 'tel:999' },
  },
  IE: { region: 'Ireland', lines: [DIRECTORY], emergency: LOCAL_NUMBER },
  IN: {
    region: 'India',
    lines: [
      {
        name: 'Tele MANAS',
        line: '14416 or 1800 891 4416. Free, any time, in about 20 languages.',
        actions: [call('Call 14416', '14416')],
      },
    ],
    emergency: LOCAL_NUMBER,
  },
  PK: {
    region: 'Pakistan',
    lines: [
      {
        name: 'Rozan Counseling Helpline',
        line: '0304 111 1741, Monday to Friday, 9 am to 5 pm. Normal call charges.',
        actions: [call('Call Rozan', '+923041111741')],
      },
      DIRECTORY,
    ],
    emergency: { label: 'In danger now? Call Rescue 1122', url: 'tel:1122' },
    note: 'Pakistan has no checked helpline open through the night. At night, Rescue 1122 is the line to call.',
  },
}

const ZONES: [region: string, zones: string[]][] = [
  ['PK', ['Asia/Karachi']],
  ['IN', ['Asia/Kolkata', 'Asia/Calcutta']],
  ['GB', ['Europe/London', 'Europe/Belfast']],
  ['IE', ['Europe/Dublin']],
  [
    'US',
    [
      'America/New_York',
      'America/Chicago',
      'America/Denver',
      'America/Phoenix',
      'America/Los_Angeles',
      'America/Anchorage',
      'Pacific/Honolulu',
    ],
  ],
]

/** Where somebody is, by the clock of their phone, or else by its language: "en-GB" is Britain. */
export function regionOf(timeZone: string, locale: string): string | null {
  const near = ZONES.find(([, zones]) => zones.includes(timeZone))
  return near?.[0] ?? /[-_]([A-Z]{2})(?=$|[-_])/.exec(locale)?.[1] ?? null
}

export function phoneRegion(): string | null {
  try {
    const { timeZone, locale } = new Intl.DateTimeFormat().resolvedOptions()
    return regionOf(timeZone, locale)
  } catch {
    return null
  }
}

export function helpFor(region: string | null = phoneRegion()): RegionHelp {
  return (region && Object.hasOwn(REGIONS, region) && REGIONS[region]) || ELSEWHERE
}
