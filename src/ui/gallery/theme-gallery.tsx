import { useState } from 'react'
import { View } from 'react-native'
import { Text } from '@/core/look/text'
import { useTheme } from '@/core/look/theme'
import { QuietButton } from '@/ui/notebook-kit'
import {
  Avatar,
  BottomSheet,
  CaughtUp,
  Chip,
  IconButton,
  Kicker,
  MemberMark,
  MemberToggle,
  MenuRow,
  Notice,
  ScreenHeader,
  Sheet,
  Tag,
} from '@/ui/theme-kit'
import { LONG, nothing, Piece, RTL } from './frame'

const HEADING = 'Card, notice and menu'
const TABS = ['For you', 'Following', 'Near you']

export function ThemeGallery() {
  const [tab, setTab] = useState('For you')
  const [member, setMember] = useState(false)
  return (
    <>
      <Piece name="Screen header">
        <View style={{ marginHorizontal: -18 }}>
          <ScreenHeader
            kicker="Community"
            title="Early risers"
            subtitle="128 members write here before breakfast."
            right={<IconButton icon="ellipsis-horizontal" label="More" onPress={nothing} />}
            onBack={nothing}
          />
          <ScreenHeader title={LONG} subtitle={LONG} onBack={nothing} />
        </View>
      </Piece>
      <Piece name="Chip" row>
        {TABS.map((name) => (
          <Chip key={name} label={name} active={name === tab} onPress={() => setTab(name)} />
        ))}
        <Chip label="Filter" icon="options-outline" onPress={nothing} />
      </Piece>
      <Piece name="Tag" row>
        <Tag label="Read only" />
        <Tag label="New" icon="sparkles-outline" tone="warm" />
        <Tag label="Reported" icon="flag-outline" tone="danger" />
        <Tag label={LONG} />
      </Piece>
      <Piece name="Avatar" row>
        <Avatar name="Amina Diallo" />
        <Avatar name={RTL} />
        <Avatar name="Bo" size={56} />
        <Avatar name="" />
        <MemberMark />
        <Avatar name="Hidden" member size={56} />
      </Piece>
      <Piece name="Member toggle">
        <MemberToggle on={member} onChange={setMember} note="Members see a person without a name." />
      </Piece>
      <Cards />
      <CaughtUp>
        <QuietButton label="Look further back" onPress={nothing} />
      </CaughtUp>
    </>
  )
}

function Cards() {
  const palette = useTheme()
  const [open, setOpen] = useState(false)
  return (
    <>
      <Kicker>{HEADING}</Kicker>
      <Sheet>
        <Text style={{ fontSize: 15, lineHeight: 21, color: palette.ink }}>A plain card of the community screens.</Text>
      </Sheet>
      <Notice text="Only members can read what is written here." />
      <Notice
        icon="shield-checkmark-outline"
        text="A moderator looked at your report."
        action="See what happened"
        onAction={nothing}
      />
      <QuietButton label="Open a menu" icon="menu" onPress={() => setOpen(true)} />
      <BottomSheet visible={open} onClose={() => setOpen(false)}>
        <MenuRow icon="share-outline" label="Share" onPress={() => setOpen(false)} />
        <MenuRow icon="notifications-off-outline" label="Mute" hint="For eight hours" onPress={() => setOpen(false)} />
        <MenuRow icon="exit-outline" label="Leave" danger onPress={() => setOpen(false)} />
      </BottomSheet>
    </>
  )
}
