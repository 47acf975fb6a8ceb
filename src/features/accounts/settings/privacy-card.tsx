import { QuietNotificationsRow } from '@/features/accounts/settings/notifications/quiet-notifications-row'
import { Card, Rule, SwitchRow } from '@/ui/notebook-kit'
import { ErrorLine, SectionLabel } from '@/ui/screen-kit'
import { confirmAction } from '@/ui/states'
import type { UserProfile } from '../profile-store'
import { PrivatePagesRow } from './private-pages-row'
import { NOT_SAVED, type ProfileSettings } from './use-profile'

const SHARING_MEANS =
  'Everyone in your circles can then read all the pages you keep private, however old. So can anyone who joins later.'

type Props = { uid: string; settings: ProfileSettings; profile: UserProfile }

/** Who sees what, and what notifications give away. */
export function PrivacyCard({ uid, settings, profile }: Props) {
  const { togglePrivacy } = settings
  return (
    <>
      <SectionLabel text="Privacy" />
      <Card>
        <SwitchRow
          title="Private account"
          line="Only people you approve can see your shared pages."
          value={profile.is_private}
          onChange={(on) => togglePrivacy('is_private', on)}
        />
        <PrivatePagesRow
          uid={uid}
          legacy={
            <SwitchRow
              title="Share private pages with circles"
              line="Let your circles see pages you keep private."
              value={profile.share_private_with_circles}
              onChange={(on) => {
                const turn = () => togglePrivacy('share_private_with_circles', on)
                if (on) confirmAction('Share your private pages?', SHARING_MEANS, 'Share', turn, false)
                else turn()
              }}
            />
          }
        />
        <Rule />
        <SwitchRow
          title="Suggest circles I might like"
          line="Wendlow can suggest circles around what you write about. It never suggests you to other people."
          value={profile.match_opt_in}
          onChange={(on) => togglePrivacy('match_opt_in', on)}
        />
        <QuietNotificationsRow />
      </Card>
      <ErrorLine text={settings.error === 'privacy' ? NOT_SAVED : null} />
    </>
  )
}
