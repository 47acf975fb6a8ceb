/*
 * Shows two small centred lines taken from the build info: version, channel and the first eight
 * characters of the update id, then the time of that update or that the code came with the
 * install.
 */
import { StyleSheet, View } from 'react-native'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { buildInfo } from '@/platform/build-info'

/** Tells whoever reports a fault which code this phone runs. */
export function BuildInfo() {
  const look = useNotebook()
  // Only a null version turns into "?", while an empty channel also falls back to "dev".
  const { version, channel, updateId, updatedAt } = buildInfo
  const small = face(look, 'regular', 12, { color: look.inkSoft, lineHeight: 17, textAlign: 'center' })
  return (
    <View style={styles.lines}>
      <Text style={small}>
        Wendlow {version ?? '?'} · {channel || 'dev'} · {updateId?.slice(0, 8) || 'embedded'}
      </Text>
      <Text style={small}>
        {updatedAt
          ? `Updated ${updatedAt.toLocaleString(undefined, { calendar: 'gregory' })}`
          : 'bundled with the install'}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({ lines: { marginTop: 16 } })
