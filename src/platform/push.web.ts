export const canReceivePush = false
export const pushToken = async (_projectId: string): Promise<string | null> => null
