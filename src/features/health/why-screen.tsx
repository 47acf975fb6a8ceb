import { StyleSheet } from 'react-native'
import { openUrl } from '@/platform/links'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { HealthScreen } from './frame/health-screen'
import { declaredTypes } from './health-connect'
import { listOf, withoutDistance } from './hub/connect-rules'
import { Line } from './hub/pieces'

const POLICY = process.env.EXPO_PUBLIC_HEALTH_DATA_URL || ''

/** Answers why the app wants health data. Health Connect leads here, also whoever isn't signed in. */
export default function WhyScreen() {
  const words = listOf(withoutDistance(declaredTypes()))
  return (
    <HealthScreen title="Your health data">
      <Card>
        <CardHead title="Why Wendlow asks for it" />
        <Line first text={`To fill in your ${words} from your phone and watch, so that you don't have to type them.`} />
        <Line text="You choose in Health Connect what it may read. Wendlow only reads, never writes or shares." />
      </Card>
      <Card>
        <CardHead title="What Wendlow keeps" />
        <Line
          first
          text="A private copy of each day's numbers, so your history and your journal's days keep them. You can stop and delete the copies on your Health page."
        />
        {!!POLICY && (
          <QuietButton
            label="Consumer health data policy"
            onPress={() => openUrl(POLICY).catch(() => {})}
            style={styles.button}
          />
        )}
      </Card>
    </HealthScreen>
  )
}

const styles = StyleSheet.create({ button: { alignSelf: 'flex-start', marginTop: 14 } })
