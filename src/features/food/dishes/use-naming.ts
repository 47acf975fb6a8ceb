import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { PickedPhoto } from '../photo-store'
import type { OilAnswer } from './dish-rules'
import { type PhotoPrefs, refusalLine } from './gate-rules'
import { isOily, type SheetDish, sheetDish } from './named-meal'
import { nameDishes } from './naming-store'

export type Step = 'optin' | 'looking' | 'failed' | 'blocked' | 'notfood' | 'confirm' | 'oil' | 'result'

/** The way from a photo to its dishes. Once the sheet is closed, nothing is sent and no answer counts. */
export function useNaming(photo: PickedPhoto, { optedIn }: PhotoPrefs, visible: boolean) {
  const [step, setStep] = useState<Step>(optedIn ? 'looking' : 'optin')
  const [refusal, setRefusal] = useState('')
  const [dishes, setDishes] = useState<SheetDish[]>([])
  const [model, setModel] = useState<string | null>(null)
  const [oil, setOil] = useState<OilAnswer>('normal')
  const closing = useRef<AbortController>(null)

  const look = async () => {
    const signal = closing.current?.signal
    if (!signal || signal.aborted) return
    setStep('looking')
    const result = await nameDishes(photo, signal)
    if (signal.aborted) return
    if (result.kind === 'failed') setStep('failed')
    else if (result.kind === 'blocked') {
      setRefusal(refusalLine(result.code))
      setStep('blocked')
    } else if (result.notFood || result.dishes.length === 0) setStep('notfood')
    else {
      setModel(result.model)
      setDishes(result.dishes.map(sheetDish))
      setStep('confirm')
    }
  }

  const opened = useEffectEvent(() => {
    if (optedIn) void look()
  })
  useEffect(() => {
    if (!visible) return
    const mine = new AbortController()
    closing.current = mine
    opened()
    return () => mine.abort()
  }, [visible])

  return {
    step,
    refusal,
    dishes,
    model,
    oil,
    look,
    setDishes,
    confirm: (checked: SheetDish[]) => {
      setDishes(checked)
      setStep(isOily(checked) ? 'oil' : 'result')
    },
    answerOil: (answer: OilAnswer) => {
      setOil(answer)
      setStep('result')
    },
    change: () => setStep('confirm'),
  }
}

export type Naming = ReturnType<typeof useNaming>
