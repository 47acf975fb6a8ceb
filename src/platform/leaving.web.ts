let isOver = false

/** Until it is called off, the browser asks before it leaves the app or loads it anew. */
export function askBeforeLeaving(): () => void {
  const ask = (event: BeforeUnloadEvent) => {
    if (!isOver) event.preventDefault()
  }
  addEventListener('beforeunload', ask)
  return () => removeEventListener('beforeunload', ask)
}

/** For a page that can't go on: whoever chose to stay would stay with one where nothing works. */
export function loadAnew() {
  isOver = true
  location.reload()
}
